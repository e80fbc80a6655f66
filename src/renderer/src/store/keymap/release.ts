import { edit, type Turn } from '@/store/edits';
import { areasOf, type ProfilePatch, useProfileStore } from '@/store/profiles';
import { type Area, type Bytes, holdsTriplet, type Triplet, tripletAt, tripletStarts } from '@shared/keyboard';
import { commitLayerKeyRectWrite } from './changes';
import { type Layer, LAYERS, layerTables } from './layers';
import { ownKeys } from './ownKeys';

/** A function that ceases to exist: its keys do again what they do of themselves. */
interface Replacement {
  isMeant: (triplet: Triplet, layer: Layer) => boolean;
}

/** The table of a layer with these keys replaced; nothing where it has none. */
async function replaced(kb: Pick<Turn, 'refreshed'>, layer: Layer, table: Bytes, { isMeant }: Replacement) {
  const held = tripletStarts(table).filter((start) => isMeant(tripletAt(table, start), layer));
  const own = held.length ? await ownKeys(kb, layer) : table;
  const starts = held.filter((start) => holdsTriplet(own, start));
  if (starts.length === 0) return undefined;
  const changed = [...table];
  for (const start of starts) changed.splice(start, 3, ...tripletAt(own, start));
  return changed;
}

/** Replaces it on all layers of the keyboard. Whoever calls this takes everything back when it fails. */
export async function replaceOnLayers(kb: Turn, replacement: Replacement): Promise<void> {
  for (const layer of LAYERS) {
    const table = await replaced(kb, layer, await kb.refreshed(layerTables[layer].current), replacement);
    if (table) await commitLayerKeyRectWrite(kb, layer, table, []);
  }
}

/** The same in the keyboard's stored profiles: each of them comes back to it, and may have it on keys that were set elsewhere. */
export const replaceInProfiles = (kb: Turn, replacement: Replacement): Promise<void> =>
  useProfileStore.getState().patchAll(async (data) => {
    const kept: Partial<Record<Area, number[]>> = areasOf(data);
    const profile = { refreshed: async (area: Area) => kept[area] ?? kb.refreshed(area) };
    const keymap: ProfilePatch['keymap'] = {};
    for (const layer of LAYERS) {
      const { current } = layerTables[layer];
      const table = await replaced(profile, layer, kept[current] ?? [], replacement);
      if (table) keymap[current] = table;
    }
    return Object.keys(keymap).length ? { keymap } : undefined;
  });

/**
 * For what stands in a list and is deleted there: so it is on every key that has it, on all layers and in all
 * stored profiles. Rejects when the keyboard does not take that: then the list must stay, as the keys do.
 */
export const releaseKeys = (isMeant: Replacement['isMeant']): Promise<void> =>
  edit([], async (kb) => {
    try {
      await replaceOnLayers(kb, { isMeant });
      await replaceInProfiles(kb, { isMeant });
    } catch (error) {
      kb.undo();
      throw error;
    }
  });
