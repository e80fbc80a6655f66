import { isMacroKeyFirstByte } from '@/components/keyboard/keyLabels/keyLabel';
import { appToast } from '@/locales/appToast';
import { useKeyboardStore } from '@/store/device';
import { Refusal } from '@/store/edits';
import { assignTriplet, releaseKeys } from '@/store/keymap';
import { type HongMacroItem, KeyType, macroSlotFromItem, type Triplet } from '@shared/keyboard';

/** When a macro stops, by the byte that tells the keyboard. */
export const STOP_MODE_KEYS = ['normal', 'release', 'toggle', 'releaseImmediate'] as const;
export const MIN_PLAY_COUNT = 1;
export const MAX_PLAY_COUNT = 255;

/** How a key plays its macro. */
export type MacroBind = { mode: 'stop'; stopMode: number } | { mode: 'count'; playCount: number };

export const DEFAULT_BIND: MacroBind = { mode: 'stop', stopMode: 0 };

function tripletOf(slot: number, bind: MacroBind): Triplet | Refusal {
  if (bind.mode === 'stop') {
    const stopMode = Math.trunc(bind.stopMode);
    return stopMode in STOP_MODE_KEYS
      ? [KeyType.MACRO_NO_COUNT, slot, stopMode]
      : new Refusal('toast.macroStopModeInvalid');
  }
  const playCount = Math.trunc(bind.playCount);
  return playCount >= MIN_PLAY_COUNT && playCount <= MAX_PLAY_COUNT
    ? [KeyType.MACRO_WITH_COUNT, slot, playCount]
    : new Refusal('toast.macroPlayCountRange', { min: MIN_PLAY_COUNT, max: MAX_PLAY_COUNT });
}

/** Says so when there is nothing to play yet. */
export function ensureRecorded({ option }: HongMacroItem): boolean {
  if (option.length === 0) appToast.error('toast.recordMacroFirst');
  return option.length > 0;
}

/** Lets a key of the shown layer play a macro, and tells the user how that went. */
export async function applyHongMacroMapping(targetIndex: number, item: HongMacroItem, bind = DEFAULT_BIND) {
  if (!ensureRecorded(item)) return false;
  const slot = macroSlotFromItem(item);
  if (slot !== undefined) return assignTriplet(targetIndex, tripletOf(slot, bind), { text: 'toast.keyUpdated' });
  appToast.error('toast.macroSlotInvalid');
  return false;
}

/** The keys of the shown layer that play this macro do again what they did from the factory. */
export const restoreMacroSlotBindingsToDefault = (slot: number) =>
  releaseKeys(
    ([type, played]) => isMacroKeyFirstByte(type) && played === slot,
    { layers: [useKeyboardStore.getState().currentLayer] },
  );
