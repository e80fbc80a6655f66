import { translate } from '@/locales';
import { appToast } from '@/locales/appToast';
import { useFunctionalAreaStore, useKeyboardStore } from '@/store/device';
import { edit, type Message, refuse, tell, type Turn } from '@/store/edits';
import {
  type Area,
  type Bytes,
  holdsTriplet,
  isAdvancedKeyTriplet,
  isKeyRectEmpty,
  mergeKeyRectRestoringOnlyAdvancedSlotsToDefault,
  slotFromTripletStart,
  tripletAt,
  tripletStartFromSlot,
  tripletStarts,
} from '@shared/keyboard';
import { releasePairs } from './advancedChanges';
import { commitLayerKeyRectWrite, tablesOf, WRITE_FAILED } from './changes';
import { showChosen } from './chosen';
import { restoreRefusal } from './guards';
import { type Layer, layerTables, shownLayers, translateLayerLabel } from './layers';
import { rearrange } from './layoutFeatures';
import { ownKeys } from './ownKeys';

/** The keyboard as the screen shows it. */
const screen = {
  latest: async (area: Area): Promise<Bytes> => {
    const shown: Partial<Record<Area, Bytes>> = {
      ...useKeyboardStore.getState(),
      ...useFunctionalAreaStore.getState(),
    };
    return shown[area] ?? [];
  },
};

function restoreKey(layer: Layer, targetIndex: number, isMeant: (table: Bytes) => boolean): Promise<boolean> {
  const { current, factory } = layerTables[layer];
  const success: Message = { text: 'toast.restoredDefaultMapping' };
  const change = edit([current, factory, 'defaultKeyRect'], async (kb) => {
    refuse(restoreRefusal(layer, targetIndex, tablesOf(kb)));
    if (!isMeant(kb.bytes(current))) throw new Error('Another function is on this key now');
    if (layer === 'default' && await releasePairs(kb, [targetIndex])) return;
    const original = tripletAt(await ownKeys(kb, layer), targetIndex);
    const held = kb.bytes(current);
    const isOwn = (table: Bytes) => String(tripletAt(table, targetIndex)) === String(original);
    if (isOwn(held) && !isOwn(kb.known(factory)) && !isKeyRectEmpty(kb.known(factory)))
      success.text = 'toast.keyMovedBySwitch';
    const next = held.toSpliced(targetIndex, original.length, ...original);
    await commitLayerKeyRectWrite(kb, layer, next, [targetIndex]);
  });
  void ownKeys(screen, layer).then((shown) => {
    if (holdsTriplet(shown, targetIndex)) showChosen(layer, targetIndex, tripletAt(shown, targetIndex), change);
  });
  return tell(change, { log: WRITE_FAILED, success });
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

/** What a layer does of itself, by the factory's table as the keyboard tells it now, and what it holds. */
async function readBothTables(kb: Turn, layer: Layer) {
  const { current, factory } = layerTables[layer];
  await kb.read(factory);
  const own = await ownKeys(kb, layer);
  const held = kb.bytes(current);
  if (own.length < held.length) throw new Error(`The factory table of ${layer} could not be read`);
  return { held, own: own.slice(0, held.length) };
}

/**
 * A Windows layer that is as from the factory imitates no Mac's. Swap WASD is off once the layer that the keyboard works
 * with is so.
 */
const turnOffSwitches = (kb: Turn, layer: Layer) =>
  rearrange(kb, ({ mac, wasd, systemMode }) => ({
    mac: mac && layer !== 'default',
    wasd: wasd && layer !== (systemMode ? 'mac' : 'default'),
    systemMode,
  }));

export const restoreLayerToDefault = (layer: Layer): Promise<void> =>
  edit([layerTables[layer].current], async (kb) => {
    try {
      await turnOffSwitches(kb, layer);
      const { held, own } = await readBothTables(kb, layer);
      const next = layer === 'default' ? mergeDefaultKeyRectPreservingAdvancedSlots(own, held) : own;
      await commitLayerKeyRectWrite(kb, layer, next, tripletStarts(next));
    } catch (error) {
      kb.undo();
      throw error;
    }
  });

/** Ends every advanced function; other changes of the Windows layer stay. */
export const restoreWindowsDefaultLayer = (): Promise<void> =>
  edit(['currentKeyRect', 'advancedKeyMatrix'], async (kb) => {
    const { held, own } = await readBothTables(kb, 'default');
    await kb.writeTogether(
      ['currentKeyRect', mergeKeyRectRestoringOnlyAdvancedSlotsToDefault(own, held)],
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

/** Gives one layer, or all that the keyboard uses, the factory functions back. Says how it went. */
export async function restoreLayers(target: Layer | 'all'): Promise<void> {
  if (target !== 'all') {
    const [failed] = await failedRestores([target]);
    const layer = translateLayerLabel(target);
    if (failed) return appToast.error('keyboard.layerRestore.restoreFailed', { layer });
    return appToast.success('keyboard.layerRestore.restored', { layer });
  }
  const layers = shownLayers(useKeyboardStore.getState());
  const failed = await failedRestores(layers);
  if (failed.length === 0) return appToast.success('keyboard.layerRestore.allRestored');
  if (failed.length === layers.length) return appToast.error('toast.restoreFailed');
  const names = failed.join(translate('common.listSeparator'));
  appToast.warning('keyboard.layerRestore.partialRestoreFailed', { layers: names });
}
