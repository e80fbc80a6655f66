import { useKeyboardStore } from '@/store/device';
import { edit, type Turn, UnreadableError } from '@/store/edits';
import {
  type Area,
  type Bytes,
  hasRightMeta,
  isAdvancedKeyTriplet,
  isKeyRectEmpty,
  type LayoutFeatures,
  PAIR_MODES,
  readSetting,
  recordsWithTurned,
  toTurn,
  tripletAt,
  tripletStarts,
  turnedOn,
  withSettings,
  withTurned,
} from '@shared/keyboard';
import { commitLayerKeyRectWrite } from './changes';
import { isFnLayer, isMacLayer, type Layer, LAYERS, layerTables, shownLayers } from './layers';
import { ownKeys, windowsLayers } from './ownKeys';

const SETTINGS = 'currentFunctionalAreaData';
const RECORDS = 'advancedKeyMatrix';

/** Of what changes places no half may move. */
async function whole(kb: Turn, area: Area): Promise<number[]> {
  const bytes = await kb.latest(area);
  if (bytes.length < kb.known(area).length) throw new UnreadableError(`A part of ${area} could not be read`);
  return bytes;
}

/** The layers that the keyboard uses. Just after its plug no screen has been told of all of them. */
async function usedLayers(kb: Turn): Promise<Layer[]> {
  for (const layer of LAYERS) await kb.latest(layerTables[layer].current).catch(() => []);
  return shownLayers(useKeyboardStore.getState());
}

/**
 * Whether Mac mode needs no imitation: the keyboard is made for its Mac layers, or the user has set keys there. Those that
 * an older version has copied there from the Windows layers were set by nobody, with W, A, S and D swapped or not.
 */
async function worksWithMacLayers(kb: Turn): Promise<boolean> {
  const layers = await usedLayers(kb);
  const factory = await kb.latest('defaultKeyRect');
  if (!layers.includes('mac') || hasRightMeta(factory)) return layers.includes('mac');
  for (const layer of layers.filter(isMacLayer)) {
    const held = await kb.latest(layerTables[layer].current);
    const own = await ownKeys(kb, layer).catch(() => held);
    const imitated = isFnLayer(layer) ? 'fn' : 'default';
    const windows = await kb.latest(layerTables[imitated].current);
    const known = [own, withTurned(imitated, windows, factory, { mac: true, wasd: false })];
    const hasSetKeys = (table: Bytes) =>
      tripletStarts(table).some((start) =>
        !isAdvancedKeyTriplet(table, start)
        && known.every((other) => String(tripletAt(other, start)) !== String(tripletAt(table, start)))
      );
    if (hasSetKeys(held) && hasSetKeys(withTurned(layer, held, factory, { mac: false, wasd: true }))) return true;
  }
  return false;
}

/** `mac`: whether the Windows layers imitate a Mac's, also while the keyboard works with those. */
interface Arrangement extends LayoutFeatures {
  systemMode: number;
}

/** Rearranges the keys of all layers. For changes that take all of it back when something fails. */
export async function rearrange(
  kb: Turn,
  choose: (held: Arrangement) => Arrangement | Promise<Arrangement>,
): Promise<void> {
  const windows = await windowsLayers(kb);
  const { defaultKeyRect: factory } = windows;
  const settings = await kb.latest(SETTINGS);
  const held = { ...turnedOn(windows, settings), systemMode: readSetting(settings, 'systemMode') };
  const { mac, wasd, systemMode } = await choose(held);
  if (mac === held.mac && wasd === held.wasd && systemMode === held.systemMode) return;

  if (isKeyRectEmpty(await whole(kb, 'defaultKeyRect'))) throw new Error('defaultKeyRect unavailable');
  const turns = [];
  for (const layer of await usedLayers(kb)) {
    const table = await whole(kb, layerTables[layer].current);
    const own = isFnLayer(layer) ? await kb.latest(layerTables[layer].factory).catch(() => []) : factory;
    const turned = toTurn({ mac, wasd }, layer, { table, own, windows, settings });
    turns.push({ layer, turned, table });
  }
  await kb.write(SETTINGS, withSettings(await kb.latest(SETTINGS), { wasdSwap: wasd, systemMode }));
  for (const { layer, table, turned } of turns) {
    const next = withTurned(layer, table, factory, turned, !mac);
    if (String(next) === String(table)) continue;
    if (layer === 'default' && tripletStarts(table).some((start) => PAIR_MODES.includes(table[start])))
      await kb.write(RECORDS, recordsWithTurned(await whole(kb, RECORDS), table, factory, turned));
    await commitLayerKeyRectWrite(kb, layer, next, []);
  }
  await kb.read(SETTINGS);
}

/** Rearranges the keys of all layers, or of none. What was not `pressed` stays as the keyboard has it. */
export const applyKeyboardLayoutFeatures = (pressed: Partial<LayoutFeatures>): Promise<void> =>
  edit([SETTINGS], async (kb) => {
    try {
      await rearrange(kb, async (held) => {
        const isMac = held.mac || held.systemMode !== 0;
        const { mac = isMac, wasd = held.wasd } = pressed;
        if (mac === isMac) return { ...held, wasd };
        const systemMode = Number(mac && await worksWithMacLayers(kb));
        return { mac: mac && !systemMode, wasd, systemMode };
      });
    } catch (error) {
      kb.undo();
      throw error;
    }
  }, 'layoutFeatures');
