import { useKeyboardStore } from '@/store/device';
import { edit, type Turn, UnreadError } from '@/store/edits';
import {
  type Area,
  type Bytes,
  hasRightMeta,
  isDriverMacLayoutApplied,
  isKeyRectEmpty,
  isMacLayoutInUse,
  type LayoutFeatures,
  PAIR_MODES,
  readSetting,
  recordsWithTurned,
  toTurn,
  tripletStarts,
  withSettings,
  withTurned,
} from '@shared/keyboard';
import { commitLayerKeyRectWrite } from './changes';
import { isFnLayer, isMacLayer, type Layer, layerTables, shownLayers } from './layers';
import { ownKeys } from './ownKeys';

const SETTINGS = 'currentFunctionalAreaData';
const RECORDS = 'advancedKeyMatrix';

/** Of what changes places no half may move. */
async function whole(kb: Turn, area: Area): Promise<number[]> {
  const bytes = await kb.refreshed(area);
  if (bytes.length < kb.known(area).length) throw new UnreadError(`A part of ${area} could not be read`);
  return bytes;
}

/** Whether Mac mode needs no imitation: the keyboard is made for its Mac layers, or the user has set keys there. */
async function worksWithMacLayers(kb: Turn, factory: Bytes, layers: readonly Layer[]): Promise<boolean> {
  if (!layers.includes('mac') || hasRightMeta(factory)) return layers.includes('mac');
  for (const layer of layers.filter(isMacLayer)) {
    const held = await kb.refreshed(layerTables[layer].current);
    const own = await ownKeys(kb, layer).catch(() => held);
    if (String(held) !== String(own)) return true;
  }
  return false;
}

/** Turns the switches to these states, on all layers. For changes that take all of it back when something fails. */
export async function turnSwitches(kb: Turn, { mac, wasd }: LayoutFeatures): Promise<void> {
  const factory = await kb.refreshed('defaultKeyRect');
  const windows = await kb.refreshed('currentKeyRect');
  const settings = await kb.refreshed(SETTINGS);
  const isMac = isMacLayoutInUse(settings, windows, factory);
  if (mac === isMac && wasd === readSetting(settings, 'wasdSwap')) return;

  if (isKeyRectEmpty(await whole(kb, 'defaultKeyRect'))) throw new Error('defaultKeyRect unavailable');
  const layers = shownLayers(useKeyboardStore.getState());
  let systemMode = readSetting(settings, 'systemMode');
  let isImitated = isDriverMacLayoutApplied(windows, factory);
  if (mac !== isMac) {
    systemMode = Number(mac && await worksWithMacLayers(kb, factory, layers));
    isImitated = mac && !systemMode;
  }
  const turns = [];
  for (const layer of layers) {
    const table = await whole(kb, layerTables[layer].current);
    const own = isFnLayer(layer) ? await kb.refreshed(layerTables[layer].factory).catch(() => []) : factory;
    const turned = toTurn({ mac: isImitated, wasd }, { table, own, windows, factory, settings });
    turns.push({ layer, turned, table });
  }
  await kb.write(SETTINGS, withSettings(settings, { wasdSwap: wasd, systemMode }));
  for (const { layer, table, turned } of turns) {
    const next = withTurned(layer, table, factory, turned);
    if (String(next) === String(table)) continue;
    if (layer === 'default' && tripletStarts(table).some((start) => PAIR_MODES.includes(table[start])))
      await kb.write(RECORDS, recordsWithTurned(await whole(kb, RECORDS), table, factory, turned));
    await commitLayerKeyRectWrite(kb, layer, next);
  }
  await kb.read(SETTINGS);
}

/** Rearranges the keys of all layers, or of none. */
export const applyKeyboardLayoutFeatures = (features: LayoutFeatures): Promise<void> =>
  edit([SETTINGS], async (kb) => {
    try {
      await turnSwitches(kb, features);
    } catch (error) {
      kb.undo();
      throw error;
    }
  }, 'layoutFeatures');
