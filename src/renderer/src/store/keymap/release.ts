import { edit, type Turn } from '@/store/edits';
import { holdsTriplet, type Triplet, tripletAt, tripletStarts } from '@shared/keyboard';
import { commitLayerKeyRectWrite, tablesOf } from './changes';
import { getFnLockedStarts } from './guards';
import { isFnLayer, type Layer, LAYERS, layerTables } from './layers';
import { ownKeys } from './ownKeys';

interface Release {
  layers?: readonly Layer[];
  /** Keys that are locked on their Fn layer are left alone otherwise. */
  evenLocked?: boolean;
}

async function lockedStarts(kb: Turn, layer: Layer) {
  if (isFnLayer(layer))
    await kb.refreshed('fnLockList').catch((error) => console.warn('[PressKey] 读取 Fn 锁失败:', error));
  return getFnLockedStarts(layer, tablesOf(kb));
}

async function releaseLayer(kb: Turn, layer: Layer, isMeant: (triplet: Triplet) => boolean, evenLocked: boolean) {
  const { current } = layerTables[layer];
  const table = kb.bytes(current);
  const held = tripletStarts(table).filter((start) => isMeant(tripletAt(table, start)));
  if (held.length === 0) return false;
  const original = await ownKeys(kb, layer);
  const locked = evenLocked ? new Set<number>() : await lockedStarts(kb, layer);
  const released = held.filter((start) => holdsTriplet(original, start) && !locked.has(start));
  const next = [...table];
  for (const start of released) next.splice(start, 3, ...tripletAt(original, start));
  if (released.length) await commitLayerKeyRectWrite(kb, layer, next);
  return released.length > 0;
}

/**
 * For functions that cease to exist: every key that has one does again what it does of itself. True when there was any.
 * Rejects as soon as a layer that holds one can't be written: then the function must stay, on all layers.
 */
export const releaseKeys = (
  isMeant: (triplet: Triplet) => boolean,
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
