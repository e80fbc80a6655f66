/*
 * Draws the board of the shown layer and turns presses and drops into selection, restore questions
 * and new functions. `useSlotState` decides what a key allows; `press`, `dropTarget` and
 * `useCapLook` all ask it, so what a cap shows and what it accepts agree. A press first settles
 * the selection and then goes to the sequential click check, which asks the restore question when
 * it confirms.
 */
import { useEffect } from 'react';
import { useTranslation } from 'react-i18next';
import { Board, type PlacedKey, useSequentialClickConfirm } from '@/components/keyboard';
import { useBoardLight } from '@/components/keyboard/useBoardLight';
import { useResolvedKeyboardLayout } from '@/components/keyboard/useResolvedKeyboardLayout';
import type { KeyboardLayoutConfig, LayoutKey } from '@/data/deviceConfig';
import { useQuestion } from '@/hooks/useQuestion';
import { useKeyboardStore } from '@/store/device';
import { isOnItsWay, restoreKeySlotToDefault, useChosenFunctions } from '@/store/keymap';
import { usePressKeyRemap } from '../usePressKeyRemap';
import { RestoreKeyDialog } from './RestoreKeyDialog';
import { useCapLook } from './useCapLook';
import { useSlotState } from './useSlotState';

/** The caps: click one to choose it, drop something on it, click it twice quickly to restore it. */
export function KeyboardGrid({ layout, width, height }: KeyboardLayoutConfig) {
  const { t } = useTranslation();
  const rows = useResolvedKeyboardLayout(layout);
  const light = useBoardLight(rows);
  const layer = useKeyboardStore((state) => state.currentLayer);
  const { selectedTargetIndex, selectTarget, clearTarget } = usePressKeyRemap();
  // The index is there: only free and advanced keys get as far as this question, and a key without
  // an index is 'none'.
  const restore = useQuestion<LayoutKey>(({ index }) => void restoreKeySlotToDefault(index!));
  const { armedKey, onTriggerClick, disarm } = useSequentialClickConfirm(restore.ask);
  // A click that follows on a change of the key selects it again.
  useEffect(() => (armedKey
    ? useChosenFunctions.subscribe((chosen) => {
      if (isOnItsWay(chosen, layer, armedKey.index!)) disarm();
    })
    : undefined), [armedKey, layer, disarm]);
  const stateOf = useSlotState();
  const look = useCapLook(stateOf, selectedTargetIndex, armedKey?.index);

  const press = ({ item }: PlacedKey, clicks: number) => {
    const state = stateOf(item);
    // Only a free key is selected. Any other ends the selection, and an advanced one leaves its
    // index behind.
    if (state === 'free') selectTarget(item.index!);
    else clearTarget(state === 'advanced' ? item.index : undefined);
    if (state === 'free' || state === 'advanced') onTriggerClick(item, clicks);
  };
  // Only a free key takes a drop; its index arrives as `data` in the page's `onDrop`.
  const dropTarget = ({ id, item }: PlacedKey) =>
    stateOf(item) === 'free' ? { id: `target-${id}`, data: item.index } : null;
  return (
    <>
      <Board
        layout={rows}
        width={width}
        height={height}
        label={t('keyboard.layers.ariaKeyboardPreview')}
        look={look}
        light={light}
        onPress={press}
        dropTarget={dropTarget}
      />
      {restore.about && <RestoreKeyDialog key={restore.key} {...restore.dialog} item={restore.about} />}
    </>
  );
}
