import { translate } from '@/locales';
import { appToast } from '@/locales/appToast';
import { useKeyboardStore, writeSettings } from '@/store/device';
import { edit, refuse, tell, type Turn } from '@/store/edits';
import {
  type Bytes,
  holdsTriplet,
  isAdvancedKeyTriplet,
  isKeyRectEmpty,
  mergeKeyRectRestoringOnlyAdvancedSlotsToDefault,
  readSetting,
  slotFromTripletStart,
  tripletAt,
  tripletStartFromSlot,
  tripletStarts,
} from '@shared/keyboard';
import { releasePairs } from './advancedChanges';
import { commitLayerKeyRectWrite, tablesOf, WRITE_FAILED } from './changes';
import { showChosen } from './chosen';
import { restoreRefusal } from './guards';
import { isMacLayer, type Layer, layerTables, shownLayers, translateLayerLabel } from './layers';
import { ownKeys } from './ownKeys';

function restoreKey(layer: Layer, targetIndex: number, isMeant: (table: Bytes) => boolean): Promise<boolean> {
  const { current, factory } = layerTables[layer];
  const change = edit([current, factory, 'defaultKeyRect'], async (kb) => {
    refuse(restoreRefusal(layer, targetIndex, tablesOf(kb)));
    if (!isMeant(kb.bytes(current))) throw new Error('Another function is on this key now');
    if (layer === 'default' && await releasePairs(kb, [targetIndex])) return;
    const isAdvanced = layer === 'default' && isAdvancedKeyTriplet(kb.bytes(current), targetIndex);
    const original = tripletAt(isAdvanced ? await ownKeys(kb) : kb.bytes(factory), targetIndex);
    const next = kb.bytes(current).toSpliced(targetIndex, original.length, ...original);
    await commitLayerKeyRectWrite(kb, layer, next, [targetIndex]);
  });
  const shown = useKeyboardStore.getState()[factory];
  if (holdsTriplet(shown, targetIndex)) showChosen(layer, targetIndex, tripletAt(shown, targetIndex), change);
  return tell(change, { log: WRITE_FAILED, success: { text: 'toast.restoredDefaultMapping' } });
}

/** Gives one key of a layer, or of the shown one, its factory function back. Says how it went. */
export const restoreKeySlotToDefault = (
  targetIndex: number,
  layer: Layer = useKeyboardStore.getState().currentLayer,
): Promise<boolean> => restoreKey(layer, targetIndex, () => true);

/** The same for an advanced key, whichever layer is shown. A key that is none any more keeps its function. */
export const restoreAdvancedKey = (targetIndex: number): Promise<boolean> =>
  restoreKey('default', targetIndex, (table) => isAdvancedKeyTriplet(table, targetIndex));

/** The factory table, with the advanced keys as they are. */
export function mergeDefaultKeyRectPreservingAdvancedSlots(factory: Bytes, current: Bytes): number[] {
  const isKept = (at: number) => isAdvancedKeyTriplet(current, tripletStartFromSlot(slotFromTripletStart(at)));
  return factory.map((byte, at) => (isKept(at) ? current[at] : byte));
}

/** What a layer holds and what it held from the factory, read anew. Both are of one length. */
async function readBothTables(kb: Turn, layer: Layer) {
  const { current, factory } = layerTables[layer];
  await kb.read(factory);
  const held = kb.bytes(current);
  const original = kb.bytes(factory).slice(0, held.length);
  if (original.length < held.length) throw new Error(`The factory table of ${layer} could not be read`);
  return { held, original };
}

const SETTINGS = 'currentFunctionalAreaData';

/** Turns off what would not be true any more, once a layer is as from the factory. */
async function turnOffSwitches(kb: Turn, layer: Layer, original: Bytes) {
  const settings = await kb.refreshed(SETTINGS).catch(() => []);
  // A Mac layer that the keyboard does not have from the factory will be empty: nobody could type on it.
  if (isMacLayer(layer) && isKeyRectEmpty(original)) return writeSettings(kb, { systemMode: 0 });
  const inUse: Layer = readSetting(settings, 'systemMode') ? 'mac' : 'default';
  if (layer === inUse && readSetting(settings, 'wasdSwap')) await writeSettings(kb, { wasdSwap: false });
}

export const restoreLayerToDefault = (layer: Layer): Promise<void> =>
  edit([layerTables[layer].current], async (kb) => {
    const { held, original } = await readBothTables(kb, layer);
    const next = layer === 'default' ? mergeDefaultKeyRectPreservingAdvancedSlots(original, held) : original;
    try {
      await turnOffSwitches(kb, layer, original);
      await commitLayerKeyRectWrite(kb, layer, next, tripletStarts(next));
    } catch (error) {
      kb.undo();
      throw error;
    }
  });

/** Ends every advanced function; other changes of the Windows layer stay. */
export const restoreWindowsDefaultLayer = (): Promise<void> =>
  edit(['currentKeyRect', 'advancedKeyMatrix'], async (kb) => {
    const { held } = await readBothTables(kb, 'default');
    await kb.writeTogether(
      ['currentKeyRect', mergeKeyRectRestoringOnlyAdvancedSlotsToDefault(await ownKeys(kb), held)],
      ['advancedKeyMatrix', kb.bytes('advancedKeyMatrix').fill(0)],
    );
    await kb.read('currentKeyRect');
  });

async function failedRestores(layers: readonly Layer[]): Promise<string[]> {
  // All are asked for at once, so that none of them reaches a keyboard that is chosen meanwhile.
  const results = await Promise.allSettled(layers.map(restoreLayerToDefault));
  return layers.filter((layer, at) => {
    const result = results[at];
    if (result.status === 'rejected') console.error(`[PressKey] ${layer} 恢复默认失败:`, result.reason);
    return result.status === 'rejected';
  }).map((layer) => translateLayerLabel(layer));
}

/** Where every key does again what is printed on it, none is swapped. */
const endSwap = () =>
  edit(['currentFunctionalAreaData'], async (kb) => {
    if (readSetting(kb.bytes('currentFunctionalAreaData'), 'wasdSwap')) await writeSettings(kb, { wasdSwap: false });
  }).catch((error) => console.error('[PressKey] WASD:', error));

/** Gives one layer, or all that the keyboard uses, the factory functions back. Says how it went. */
export async function restoreLayers(target: Layer | 'all'): Promise<void> {
  if (target !== 'all') {
    const [failed] = await failedRestores([target]);
    const layer = translateLayerLabel(target);
    if (failed) return appToast.error('keyboard.layerRestore.restoreFailed', { layer });
    return appToast.success('keyboard.layerRestore.restored', { layer });
  }
  const layers = shownLayers(useKeyboardStore.getState());
  const [failed] = await Promise.all([failedRestores(layers), endSwap()]);
  if (failed.length === 0) return appToast.success('keyboard.layerRestore.allRestored');
  if (failed.length === layers.length) return appToast.error('toast.restoreFailed');
  const names = failed.join(translate('common.listSeparator'));
  appToast.warning('keyboard.layerRestore.partialRestoreFailed', { layers: names });
}
