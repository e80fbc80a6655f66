import { useEffect, useState } from 'react';
import type { PresetParams } from '@/data/presets';
import { useNetworkImperativePresetsStore, useUserImperativePresetsStore } from '@/store/presets';
import { userPreferenceService } from '@/store/preview';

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
  const [memory, setMemory] = useState<Map<string, PresetParams> | null>(null);
  useEffect(() => {
    let isOver = false;
    const params = userPreferenceService.getAllPresetParams().catch((error) => {
      console.error('[Preview] 预加载预设参数失败:', error);
      return new Map<string, PresetParams>();
    });
    const presets = loadPresets().catch((error) => console.error('[Preview] 预设读取失败:', error));
    void Promise.all([params, presets]).then(([read]) => isOver || setMemory(read));
    return () => {
      isOver = true;
    };
  }, []);
  return memory;
}
