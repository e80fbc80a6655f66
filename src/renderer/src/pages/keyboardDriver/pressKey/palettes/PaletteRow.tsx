import type { ReactNode } from 'react';
import { paletteIcons } from '@/components/keyboard';
import { IconTile } from '@/components/ui';
import type { PaletteItem } from '@/data/paletteKeys';
import { useTranslatePressKeyLabel } from '@/hooks/keyLabels';
import { applyBoardKeyMapping } from '@/store/keymap';
import { useKeyAction } from '../keyAction';
import { TileRow } from './TileRow';

interface SourceProps {
  item: PaletteItem;
  /** In place of the item's own picture. */
  picture?: ReactNode;
}

function RemapPressKeySourceButton({ item: { code, Pointer }, picture }: SourceProps) {
  const Icon = paletteIcons[code];
  const label = useTranslatePressKeyLabel()(code, Pointer[0]);
  const face = { icon: picture ?? (Icon && <Icon />), caption: label };
  const source = useKeyAction({
    id: `board-key-${code}`,
    picture: <IconTile {...face} />,
    apply: (targetIndex) => applyBoardKeyMapping(targetIndex, code),
  });
  return <IconTile {...face} aria-label={label} {...source} />;
}

interface PaletteRowProps {
  items: readonly PaletteItem[];
  pictures?: Readonly<Record<string, ReactNode>>;
}

/** Tiles of actions that every keyboard knows. */
export const PaletteRow = ({ items, pictures }: PaletteRowProps) => (
  <TileRow>
    {items.map((item) => <RemapPressKeySourceButton key={item.code} item={item} picture={pictures?.[item.code]} />)}
  </TileRow>
);
