import { appToast } from '@/locales/appToast';
import { Refusal } from '@/store/edits';
import { assignTriplet, getCurrentLayerKeyRect, releaseKeys } from '@/store/keymap';
import { putMacro } from '@/store/macros';
import {
  type HongMacroAction,
  type HongMacroItem,
  isMacroKeyFirstByte,
  KeyType,
  macroSlotFromItem,
  type Triplet,
  tripletAt,
} from '@shared/keyboard';

/** When a macro stops, by the byte that tells the keyboard. */
export const STOP_MODE_KEYS = ['normal', 'release', 'toggle', 'releaseImmediate'] as const;
export const MIN_PLAY_COUNT = 1;
export const MAX_PLAY_COUNT = 255;

/** How a key plays its macro. */
export type MacroBind = { mode: 'stop'; stopMode: number } | { mode: 'count'; playCount: number };

const DEFAULT_BIND: MacroBind = { mode: 'stop', stopMode: 0 };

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

/** How a key of the shown layer plays this macro now; as a new one where it does not. */
export function bindAt(targetIndex: number, item: HongMacroItem): MacroBind {
  const [type, played, how] = tripletAt(getCurrentLayerKeyRect(), targetIndex);
  if (played !== macroSlotFromItem(item)) return DEFAULT_BIND;
  if (type === KeyType.MACRO_WITH_COUNT) return { mode: 'count', playCount: how };
  return type === KeyType.MACRO_NO_COUNT ? { mode: 'stop', stopMode: how } : DEFAULT_BIND;
}

/** Lets a key of the shown layer play a macro, and tells the user how that went. */
export async function applyHongMacroMapping(targetIndex: number, item: HongMacroItem, bind: MacroBind) {
  const slot = macroSlotFromItem(item);
  if (slot !== undefined) return assignTriplet(targetIndex, tripletOf(slot, bind), { text: 'toast.keyUpdated' });
  appToast.error('toast.macroSlotInvalid');
  return false;
}

/** Empties a macro. Keys that still named it would play the next one that is recorded there: they are themselves again. */
export const clearMacro = (slot: number, saw: HongMacroAction[]): Promise<void> =>
  releaseKeys(
    ([type, played]) => isMacroKeyFirstByte(type) && played === slot,
    (kb) => putMacro(kb, slot, [], saw),
  );
