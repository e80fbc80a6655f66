import type { ComponentProps, ReactNode } from 'react';
import { cn } from './cn';

interface IconTileProps extends ComponentProps<'button'> {
  /** An icon, or a short name in `<b>`. */
  icon: ReactNode;
  /** One line or two under it. */
  caption?: string;
  /** Holds a recording: a green dot. */
  recorded?: boolean;
}

/** A square of 56 px, for anything that is put on a key. */
export const IconTile = ({ icon, caption, recorded, className, ...props }: IconTileProps) => (
  <button type="button" className={cn('ui-icon-tile', className)} {...props}>
    {recorded && <i className="recorded" />}
    {icon}
    {caption && <span>{caption}</span>}
  </button>
);

interface TileProps extends Omit<ComponentProps<'button'>, 'title' | 'about'> {
  icon?: ReactNode;
  title: ReactNode;
  about?: ReactNode;
}

/** An icon with a title and a line of help. */
export const Tile = ({ icon, title, about, className, ...props }: TileProps) => (
  <button type="button" className={cn('ui-tile', className)} {...props}>
    {icon}
    <span className="text">
      {title}
      {about && <small>{about}</small>}
    </span>
  </button>
);
