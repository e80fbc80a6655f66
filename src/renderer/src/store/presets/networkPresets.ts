import { create } from 'zustand';
import type { NetworkMaterialRecord } from '@/apis/service';
import { turns } from '@/lib/newest';
import { networkEntries, presetsOf } from './records';
import type { NetworkPreset, StoredNetworkRecord } from './types';

interface NetworkPresetStore {
  networkPresets: NetworkPreset[];
  storedNetworkRecords: StoredNetworkRecord[];
  /** Reads the presets of the last fetch again. Author, official mark and downloads come back with the next fetch. */
  loadNetworkStoredPresets(): Promise<void>;
  /** Replaces the list; gives the ids that became presets. */
  setNetworkStoredRecordsFromApi(records: readonly NetworkMaterialRecord[]): Promise<Set<string>>;
  clear(): void;
}

const changes = turns();

/** So many are read before they are shown: strangers' code takes its time, and some of it hangs. */
const PORTION = 10;

/** Code presets of the network library. Nothing of them is stored. */
export const useNetworkImperativePresetsStore = create<NetworkPresetStore>()((set, get) => ({
  networkPresets: [],
  storedNetworkRecords: [],

  async loadNetworkStoredPresets() {
    const isNewest = changes();
    const records = get().storedNetworkRecords;
    const networkPresets = await presetsOf<StoredNetworkRecord, NetworkPreset>(records, ({ officialScore }) => ({
      officialScore,
    }));
    if (isNewest()) set({ networkPresets });
  },

  async setNetworkStoredRecordsFromApi(records) {
    const isNewest = changes();
    const show = async (some: readonly NetworkMaterialRecord[]) => {
      const entries = await networkEntries(some);
      const all = [...entries.values()];
      if (isNewest())
        set({ storedNetworkRecords: all.map(({ stored }) => stored), networkPresets: all.map(({ preset }) => preset) });
      return new Set(entries.keys());
    };
    for (let end = PORTION; end < records.length && isNewest(); end += PORTION) await show(records.slice(0, end));
    return show(records);
  },

  clear() {
    changes();
    set({ networkPresets: [], storedNetworkRecords: [] });
  },
}));
