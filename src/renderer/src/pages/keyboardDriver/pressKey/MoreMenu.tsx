import { Ellipsis } from 'lucide-react';
import type { ReactNode } from 'react';
import { Menu } from '@/components/ui';
import './moreMenu.css';

interface MoreMenuProps {
  /** Accessible name of the button. */
  name: string;
  children: ReactNode;
}

/** The button in a tile's corner, with what else can be done with the tile. Both stand in a `.menu-tile`. */
export const MoreMenu = ({ name, children }: MoreMenuProps) => (
  <Menu
    trigger={
      <button type="button" className="more" aria-label={name}>
        <Ellipsis size={14} />
      </button>
    }
    align="end"
    gap={8}
  >
    {children}
  </Menu>
);
