/*
 * Turns a list of palette items into tiles that put their key code on a place of the keyboard.
 * PaletteRow finds the name of each item, and the button hands an id, a picture and an `apply`
 * function to useKeyAction, whose result becomes the props of the tile.
 */
import type { ReactNode } from 'react';
import { paletteIcons } from '@/components/keyboard';
import { useTranslatePressKeyLabel } from '@/components/keyboard/keyLabels';
import { IconTile } from '@/components/ui';
import type { PaletteItem } from '@/data/paletteKeys';
import { applyBoardKeyMapping } from '@/store/keymap';
import type { CodeName } from '@shared/keyboard';
import { useKeyAction } from '../keyAction';
import { TileRow } from './TileRow';

interface SourceProps {
  code: CodeName;
  label: string;
  /** In place of the action's own picture. */
  picture?: ReactNode;
}

function RemapPressKeySourceButton({ code, label, picture }: SourceProps) {
  const Icon = paletteIcons[code];
  // What such a key is takes a sentence, which no tile has room for.
  const face = picture ? { icon: picture } : { icon: Icon && <Icon />, caption: label };
  // The picture handed over has the same face as the tile, but none of its handlers or tips.
  const source = useKeyAction({
    id: `board-key-${code}`,
    picture: <IconTile {...face} />,
    apply: (targetIndex) => applyBoardKeyMapping(targetIndex, code),
  });
  // With a picture there is no caption, so the name goes into `data-tip` for TileRow to show.
  // Without one, `data-tip` stays undefined and TileRow shows the caption if it is cut off.
  return <IconTile {...face} aria-label={label} data-tip={picture && label} {...source} />;
}

interface PaletteRowProps {
  items: readonly PaletteItem[];
  pictures?: Readonly<Record<string, ReactNode>>;
}

/** Tiles of actions that every keyboard knows. */
export function PaletteRow({ items, pictures }: PaletteRowProps) {
  const nameOf = useTranslatePressKeyLabel();
  return (
    <TileRow>
      {items.map(({ code, Pointer }) => (
        <RemapPressKeySourceButton key={code} code={code} label={nameOf(code, Pointer[0])} picture={pictures?.[code]} />
      ))}
    </TileRow>
  );
}
