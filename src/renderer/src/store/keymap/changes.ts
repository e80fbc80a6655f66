import { appToast } from '@/locales/appToast';
import { useKeyboardStore } from '@/store/device';
import { edit, type Message, refuse, Refusal, tell, type Turn } from '@/store/edits';
import {
  type Bytes,
  isAdvancedKeyTriplet,
  isDriverMacLayoutApplied,
  KeyType,
  type Triplet,
  tripletOfCode,
} from '@shared/keyboard';
import { showChosen } from './chosen';
import { type ReadTable, remapRefusal, SLOT_BLOCKED_TOAST_KEY } from './guards';
import { getCurrentLayerKeyRect, isMacLayer, type Layer, layerTables } from './layers';

/** Begins the line in the log when a key could not be changed. */
export const WRITE_FAILED = '[PressKey] 写入失败:';

/** What a keyboard has not told, such as a list that older ones lack, binds no key. */
export const tablesOf = (kb: Turn): ReadTable => (table) => kb.known(table);

/** Writes a layer and shows what the keyboard then holds. `chosen`: where the keys stand that the user meant. */
export async function commitLayerKeyRectWrite(kb: Turn, layer: Layer, next: Bytes, chosen: Bytes): Promise<void> {
  const { current } = layerTables[layer];
  await kb.write(current, next);
  kb.choose(current, chosen);
  await kb.read(current);
}

/**
 * Gives a key of the shown layer another function. Whatever is wrong with the function itself comes as a `Refusal`:
 * it is told only when the key could be changed at all.
 */
export function assignTriplet(targetIndex: number, triplet: Triplet | Refusal, success: Message): Promise<boolean> {
  const layer = useKeyboardStore.getState().currentLayer;
  const { current } = layerTables[layer];
  const change = edit([current, 'defaultKeyRect'], async (kb) => {
    refuse(remapRefusal(layer, targetIndex, tablesOf(kb)));
    if (triplet instanceof Refusal) throw triplet;
    const next = kb.bytes(current).toSpliced(targetIndex, triplet.length, ...triplet);
    await commitLayerKeyRectWrite(kb, layer, next, [targetIndex]);
  });
  if (!(triplet instanceof Refusal)) showChosen(layer, targetIndex, triplet, change);
  return tell(change, { log: WRITE_FAILED, success });
}

const COMMAND = 0x08;

/** "Copy" and the like are Ctrl and a letter, and on a Mac Command and the same letter. */
function actionOf(code: string): Triplet | undefined {
  const layers = useKeyboardStore.getState();
  const isMac = isMacLayer(layers.currentLayer) || isDriverMacLayoutApplied(layers);
  const triplet = tripletOfCode(code);
  return isMac && triplet?.[0] === KeyType.FN_COMBO ? [triplet[0], COMMAND, triplet[2]] : triplet;
}

export const applyBoardKeyMapping = (targetIndex: number, sourceCode: string): Promise<boolean> =>
  assignTriplet(
    targetIndex,
    actionOf(sourceCode) ?? new Refusal('toast.keyCodeNotFound'),
    { text: 'toast.keyUpdated' },
  );

/** For steps before a write: whether this key of the shown layer can take another function. Says why not. */
export function ensureRemapTargetNotAdvancedKey(targetIndex: number, table = getCurrentLayerKeyRect()): boolean {
  if (!isAdvancedKeyTriplet(table, targetIndex)) return true;
  appToast.error(SLOT_BLOCKED_TOAST_KEY);
  return false;
}
