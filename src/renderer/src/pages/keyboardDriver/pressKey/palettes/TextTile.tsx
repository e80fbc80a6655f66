import type { ComponentProps } from 'react';
import '../pressKey.css';

interface TextTileProps extends ComponentProps<'button'> {
  text: string;
}

/** A tile without a picture: its name on up to three lines. */
export const TextTile = ({ text, ...props }: TextTileProps) => (
  <button type="button" className="ui-icon-tile text-tile" {...props}><span>{text}</span></button>
);
