import { useEffect, useState } from 'react';
import type { PresetParams } from '@/data/presets';
import { useNetworkImperativePresetsStore, useUserImperativePresetsStore } from '@/store/presets';
import { userPreferenceService } from '@/store/preview';
import { deferred } from '@shared/promises';

async function loadPresets(): Promise<void> {
  const user = useUserImperativePresetsStore.getState();
  const network = useNetworkImperativePresetsStore.getState();
  await Promise.all([
    user.areRead ? null : user.loadUserStoredPresets(),
    network.networkPresets.length ? null : network.loadNetworkStoredPresets(),
  ]);
}

/** The values that each preset had last. Null until they, and the presets, have been read from the storage. */
export function useMemory(): Map<string, PresetParams> | null {
  const [memory] = useState(() => new Map<string, PresetParams>());
  const [isRead, setRead] = useState(false);
  useEffect(() => {
    const params = deferred<void>();
    // Copies that are made meanwhile are tuned as their originals.
    const stop = userPreferenceService.followPresetParams((all) => {
      for (const [id, values] of all) if (!memory.has(id)) memory.set(id, values);
      params.resolve();
    }, (error) => {
      console.error('[Preview] 预加载预设参数失败:', error);
      params.resolve();
    });
    const presets = loadPresets().catch((error) => console.error('[Preview] 预设读取失败:', error));
    void Promise.all([params.promise, presets]).then(() => setRead(true));
    return stop;
  }, [memory]);
  return isRead ? memory : null;
}
