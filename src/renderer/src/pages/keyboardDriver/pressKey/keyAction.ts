import type { MouseEvent, ReactNode } from 'react';
import { useDragSource } from '@/components/keyboard';
import { appToast } from '@/locales/appToast';
import { ensureRemapTargetNotAdvancedKey } from '@/store/keymap';
import { useRemapTarget } from './usePressKeyRemap';

/**
 * Something that a palette offers for a key. The user drops it on the key, or clicks it while the key is selected.
 * Both ways end in `apply`.
 */
export interface KeyAction {
  /** Unique on the page. */
  id: string;
  /** What follows the pointer while it is dragged. */
  picture: ReactNode;
  /**
   * Puts it on the key whose triplet begins there, and tells the user how that went. Then no key is selected any more,
   * unless it failed; an action that asks something first answers nothing, and ends the selection itself when it is done.
   */
  apply: (targetIndex: number) => Promise<boolean> | void;
  /** What a click does while no key is selected; without it the user hears what comes first. */
  open?: () => void;
}

type Apply = Pick<KeyAction, 'apply' | 'open'>;

/** Gives a key an action, dropped or clicked. */
export function useApplyAction() {
  const target = useRemapTarget();

  /** True when it was done. */
  const applyTo = async (targetIndex: number, { apply }: Apply): Promise<boolean> => {
    const { selectedTargetIndex } = target.getState();
    const change = apply(targetIndex);
    if (!change) return false;
    // Whoever is quicker than the keyboard may select this key again.
    target.getState().clearTarget();
    const cleared = target.getState();
    const isDone = await change;
    if (!isDone && selectedTargetIndex !== null && target.getState() === cleared)
      cleared.selectTarget(selectedTargetIndex);
    return isDone;
  };
  /** A click on it. By the second one of a double click no key is selected any more. */
  const press = (action: Apply, clicks: number) => {
    const { selectedTargetIndex, advancedIndex } = target.getState();
    if (selectedTargetIndex !== null) return void applyTo(selectedTargetIndex, action);
    if (clicks > 1) return;
    if (action.open) action.open();
    else if (advancedIndex === undefined || ensureRemapTargetNotAdvancedKey(advancedIndex))
      appToast.info('toast.selectKeyFirst');
  };
  return { applyTo, press };
}

/** Makes a tile the source of its action: spread the result onto its button. */
export function useKeyAction(action: KeyAction) {
  const { press } = useApplyAction();
  const source = useDragSource(action.id, action);
  return { ...source, onClick: ({ detail }: MouseEvent) => press(action, detail) };
}
