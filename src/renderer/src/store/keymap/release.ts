import { edit, type Turn } from '@/store/edits';
import { areasOf, type ProfilePatch, useProfileStore } from '@/store/profiles';
import { type Area, type Bytes, holdsTriplet, type Triplet, tripletAt, tripletStarts } from '@shared/keyboard';
import { commitLayerKeyRectWrite } from './changes';
import { type Layer, LAYERS, layerTables } from './layers';
import { ownKeys } from './ownKeys';

type IsMeant = (triplet: Triplet) => boolean;

/** The table of a layer in which these keys do again what they do of themselves; nothing where it has none. */
async function released(kb: Pick<Turn, 'latest'>, layer: Layer, table: Bytes, isMeant: IsMeant) {
  const held = tripletStarts(table).filter((start) => isMeant(tripletAt(table, start)));
  const own = held.length ? await ownKeys(kb, layer) : table;
  const starts = held.filter((start) => holdsTriplet(own, start));
  if (starts.length === 0) return undefined;
  const changed = [...table];
  for (const start of starts) changed.splice(start, 3, ...tripletAt(own, start));
  return changed;
}

async function releaseOnLayers(kb: Turn, isMeant: IsMeant): Promise<void> {
  for (const layer of LAYERS) {
    const table = await released(kb, layer, await kb.latest(layerTables[layer].current), isMeant);
    if (table) await commitLayerKeyRectWrite(kb, layer, table, []);
  }
}

/** Each of them comes back to the keyboard, and may have it on keys that were set elsewhere since. */
const releaseInProfiles = (kb: Turn, isMeant: IsMeant): Promise<void> =>
  useProfileStore.getState().patchAll(async (data) => {
    const kept: Partial<Record<Area, number[]>> = areasOf(data);
    const profile = { latest: async (area: Area) => kept[area] ?? kb.latest(area) };
    const patch: ProfilePatch = {};
    for (const layer of LAYERS) {
      const { current } = layerTables[layer];
      const table = await released(profile, layer, kept[current] ?? [], isMeant);
      if (table) patch[current] = table;
    }
    return Object.keys(patch).length ? patch : undefined;
  });

/**
 * For what stands in a list and is deleted there, on the keyboard by `remove`: so it is on every key that has it, on all
 * layers and in all stored profiles. Rejects when the keyboard does not take that: then the list must stay, as the keys do.
 */
export const releaseKeys = (isMeant: IsMeant, remove?: (kb: Turn) => Promise<void>): Promise<void> =>
  edit([], async (kb) => {
    try {
      await releaseOnLayers(kb, isMeant);
      await remove?.(kb);
      await releaseInProfiles(kb, isMeant);
    } catch (error) {
      kb.undo();
      throw error;
    }
  });
