/*
 * Frames the page on which keys get their functions, and joins the two kinds of things that can be
 * dropped there: actions that bring their own `apply` and picture, and picker keys that carry only
 * an item. `pictureOf` and `actionOf` bring both to one shape, so that a drop ends in `applyTo`,
 * with the drop target's data as the index.
 */
import { useEffect } from 'react';
import { BoardKeyDragPreview, DragFrame } from '@/components/keyboard';
import type { BoardKeyItem, BoardSource } from '@/data/paletteKeys';
import { useFactoryTables } from '@/hooks/useFactoryTables';
import { factoryTables } from '@/store/device';
import { applyBoardKeyMapping, followSystemMode } from '@/store/keymap';
import { type KeyAction, useApplyAction } from './keyAction';
import { PalettePage } from './PalettePage';
import { PressKeyRemapProvider } from './usePressKeyRemap';

/** The keys of the key picker don't know what they are dragged for. */
type Dragged = (BoardSource & { item: BoardKeyItem }) | KeyAction;

const pictureOf = (dragged: Dragged) =>
  'apply' in dragged ? dragged.picture : <BoardKeyDragPreview item={dragged.item} />;

const actionOf = (dragged: Dragged) =>
  'apply' in dragged ? dragged : { apply: (index: number) => applyBoardKeyMapping(index, dragged.item.code) };

function PressKeyPageInner() {
  const { applyTo } = useApplyAction();
  useFactoryTables(factoryTables);
  useEffect(followSystemMode, []);
  return (
    <DragFrame
      picture={(source) => pictureOf(source as Dragged)}
      onDrop={(source, { data }) => void applyTo(data as number, actionOf(source as Dragged))}
    >
      <PalettePage />
    </DragFrame>
  );
}

/** Where the user decides what the keys of the connected keyboard do. */
export default function PressKeyPage() {
  // `useApplyAction` asks for the remap target, so the provider has to be above the inner
  // component, not inside it.
  return (
    <PressKeyRemapProvider>
      <PressKeyPageInner />
    </PressKeyRemapProvider>
  );
}
