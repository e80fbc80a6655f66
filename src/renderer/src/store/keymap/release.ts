import { edit, type Turn } from '@/store/edits';
import { areasOf, type ProfilePatch, useProfileStore } from '@/store/profiles';
import { type Area, type Bytes, holdsTriplet, type Triplet, tripletAt, tripletStarts } from '@shared/keyboard';
import { commitLayerKeyRectWrite, tablesOf } from './changes';
import { getFnLockedStarts } from './guards';
import { isFnLayer, type Layer, LAYERS, layerTables } from './layers';
import { ownKeys } from './ownKeys';

interface Release {
  layers?: readonly Layer[];
  /** Keys that are locked on their Fn layer are left alone otherwise. */
  evenLocked?: boolean;
}

type IsMeant = (triplet: Triplet) => boolean;

const startsOf = (table: Bytes, isMeant: IsMeant) =>
  tripletStarts(table).filter((start) => isMeant(tripletAt(table, start)));

/** The table with these keys as they are in `original`. */
function withKeysFrom(original: Bytes, table: Bytes, starts: readonly number[]): number[] {
  const next = [...table];
  for (const start of starts) next.splice(start, 3, ...tripletAt(original, start));
  return next;
}

async function lockedStarts(kb: Turn, layer: Layer) {
  if (isFnLayer(layer))
    await kb.refreshed('fnLockList').catch((error) => console.warn('[PressKey] 读取 Fn 锁失败:', error));
  return getFnLockedStarts(layer, tablesOf(kb));
}

async function releaseLayer(kb: Turn, layer: Layer, isMeant: IsMeant, evenLocked: boolean) {
  const { current } = layerTables[layer];
  const table = kb.bytes(current);
  const held = startsOf(table, isMeant);
  if (held.length === 0) return false;
  const original = await ownKeys(kb, layer);
  const locked = evenLocked ? new Set<number>() : await lockedStarts(kb, layer);
  const released = held.filter((start) => holdsTriplet(original, start) && !locked.has(start));
  if (released.length) await commitLayerKeyRectWrite(kb, layer, withKeysFrom(original, table, released));
  return released.length > 0;
}

/**
 * For functions that cease to exist: every key that has one does again what it does of itself. True when there was any.
 * Rejects as soon as a layer that holds one can't be written: then the function must stay, on all layers.
 */
export const releaseKeys = (
  isMeant: IsMeant,
  { layers = LAYERS, evenLocked = false }: Release = {},
): Promise<boolean> => edit(layers.map((layer) => layerTables[layer].current), async (kb) => {
  let released = false;
  try {
    for (const layer of layers) released = await releaseLayer(kb, layer, isMeant, evenLocked) || released;
  } catch (error) {
    kb.undo();
    throw error;
  }
  return released;
});

/** The same in the keyboard's stored profiles: each of them comes back to it. */
export const releaseKeysInProfiles = (isMeant: IsMeant): Promise<void> =>
  edit([], (kb) => useProfileStore.getState().patchAll(async (data) => {
    const kept: Partial<Record<Area, number[]>> = areasOf(data);
    const profile = { refreshed: async (area: Area) => kept[area] ?? kb.refreshed(area) };
    const keymap: ProfilePatch['keymap'] = {};
    for (const layer of LAYERS) {
      const { current } = layerTables[layer];
      const table = kept[current] ?? [];
      const held = startsOf(table, isMeant);
      const original = held.length ? await ownKeys(profile, layer) : [];
      const released = held.filter((start) => holdsTriplet(original, start));
      if (released.length) keymap[current] = withKeysFrom(original, table, released);
    }
    return Object.keys(keymap).length ? { keymap } : undefined;
  }));
