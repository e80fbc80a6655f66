/*
 * Builds the function that tells the board how to draw each cap. It works from two tables of the
 * shown layer: `held`, the current one in the store, and `table`, the same with the user's latest
 * choices applied. The face and the modified mark follow `table`, the advanced mark follows
 * `held`, and the mark for a change on its way comes from the choices themselves.
 */
import { useMemo } from 'react';
import { useCustomKeyFaces } from '@/components/customKeys';
import { type PlacedKey, type CapLook, getKeyLabel } from '@/components/keyboard';
import { useKeyButtonText } from '@/components/keyboard/keyLabels';
import { useOwnTable } from '@/components/keyboard/useTypedTable';
import type { LayoutKey } from '@/data/deviceConfig';
import { useKeyboardStore } from '@/store/device';
import { isUnreadable } from '@/store/edits';
import { isFnLayer, isOnItsWay, layerTables, useChosenFunctions, wantedTable } from '@/store/keymap';
import { advancedModeAt, holdsTriplet, tripletAt } from '@shared/keyboard';
import { useHint } from './useHint';
import type { SlotState } from './useSlotState';

const tileName = (item: LayoutKey) => item.code ?? getKeyLabel(item);

/** What each cap shows of the shown layer: what the user chose last, marked until the keyboard holds it. */
export function useCapLook(stateOf: (item: LayoutKey) => SlotState, selected: number | null, armed?: number) {
  const layer = useKeyboardStore((state) => state.currentLayer);
  const held = useKeyboardStore((state) => state[layerTables[layer].current]);
  const chosen = useChosenFunctions();
  const table = useMemo(() => wantedTable(chosen, layer, held), [chosen, layer, held]);
  const factoryTable = useKeyboardStore((state) => state[layerTables[layer].factory]);
  const own = useOwnTable(layer);
  const customKeyFace = useCustomKeyFaces();
  const textOf = useKeyButtonText({ table, factoryFnTable: isFnLayer(layer) ? factoryTable : undefined });
  const hint = useHint();

  // Compares the triplets as text: [0, 4, 0] and [0, 5, 0] become '0,4,0' and '0,5,0', so that key
  // counts as modified. Both tables must hold the triplet, and neither its first nor its last
  // place may be unreadable; otherwise there is no mark.
  const isModified = (index: number) =>
    holdsTriplet(own, index) && holdsTriplet(table, index)
    && String(tripletAt(own, index)) !== String(tripletAt(table, index))
    && !isUnreadable(layerTables[layer].current, index) && !isUnreadable(layerTables[layer].current, index + 2);

  return ({ item }: PlacedKey): CapLook => {
    const { index } = item;
    const name = tileName(item);
    // A key without an index has no place in the tables, so it leaves before anything is looked up
    // by index.
    if (index === undefined) return { name, title: name, passive: true, face: textOf(item) };
    const state = stateOf(item);
    const isFree = state === 'free';
    const isArmed = index === armed;
    return {
      name,
      title: hint(state, name, isArmed),
      face: customKeyFace(tripletAt(table, index)) ?? textOf(item),
      selected: isFree ? index === selected : undefined,
      inert: state === 'reserved' || state === 'locked',
      advanced: advancedModeAt(held, index),
      modified: isFree && isModified(index),
      armed: isArmed,
      onItsWay: isOnItsWay(chosen, layer, index) || undefined,
    };
  };
}
