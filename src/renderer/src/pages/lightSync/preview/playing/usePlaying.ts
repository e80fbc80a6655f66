import { useCallback, useEffect, useEffectEvent, useMemo, useState } from 'react';
import type { Material } from '@/apis/service';
import type { PresetParams } from '@/data/presets';
import { turns } from '@/lib/newest';
import { appToast } from '@/locales/appToast';
import { useMaterialStore } from '@/store/materials';
import { useNetworkImperativePresetsStore, useUserImperativePresetsStore } from '@/store/presets';
import { userPreferenceService } from '@/store/preview';
import { isSame, type DrawerItem, type ItemName } from '../drawer/items';
import type { MaterialPreviewModel, PlayablePreset } from '../engine';
import { isMusicMaterial } from '../engine/needsAudio';
import { useMemory } from './useMemory';
import { useRoute } from './useRoute';

/** What can be played from here, in the order of the drawer. */
function useItems(): Record<'user' | 'network', DrawerItem[]> {
  const materials = useMaterialStore((state) => state.materials);
  const userPresets = useUserImperativePresetsStore((state) => state.userPresets);
  const networkPresets = useNetworkImperativePresetsStore((state) => state.networkPresets);
  return useMemo(() => ({
    user: [
      ...userPresets.map((data) =>
        ({ id: data.id, type: 'preset', scope: 'user', data, isFromNet: data.isFromNet }) as const
      ),
      ...materials.map((data) =>
        ({ id: data.id, type: 'material', scope: 'user', data, isFromNet: data.isFromNet }) as const
      ),
    ],
    network: networkPresets.map((data) => ({ id: data.id, type: 'preset', scope: 'network', data }) as const),
  }), [materials, userPresets, networkPresets]);
}

const contentOf = ({ objects, timeline }: Material) => JSON.stringify([objects, timeline]);

/**
 * Decides what plays: what the way to the page names, what the user picks in the drawer, or else what played last.
 * `onContent` hears of everything new.
 */
export function usePlaying(preview: MaterialPreviewModel, onContent: () => void) {
  const { isHere, route, replaceRoute, leaveForLibrary } = useRoute();
  const memory = useMemory();
  const items = useItems();
  const [playing, setPlaying] = useState<ItemName | null>(null);
  const [choices] = useState(turns);

  const { source, scope = 'user', stopped } = route;
  const id = source === 'preset' ? route.presetId : route.materialId;
  const asked = useMemo((): ItemName | null => (source && id ? { id, type: source, scope } : null), [id, source,
    scope]);
  const found = asked && items[asked.scope!].find((item) => isSame(asked, item))?.data;

  const listen = () => {
    const { isAudioActive, isAudioToggling } = preview.store.getState();
    if (!isAudioActive && !isAudioToggling) void preview.captures.toggleAudioCapture();
  };
  const playMaterial = (material: Material, item: ItemName) => {
    if (isMusicMaterial(material)) listen();
    preview.playMaterial(material);
    setPlaying(item);
    onContent();
  };
  const playPreset = (preset: PlayablePreset, item: ItemName, params: PresetParams | undefined) => {
    listen();
    preview.playPreset(preset, params ?? {}, item.scope ?? 'user');
    setPlaying(item);
    onContent();
  };

  /** Gives way to whatever the user chooses meanwhile. */
  const restore = async () => {
    const isNewest = choices();
    const last = await userPreferenceService.getLastMaterial();
    if (!last || !isNewest()) return;
    if (last.materialType === 'declarative') {
      const { materialData: material } = last;
      if (Array.isArray(material?.objects)) playMaterial(material, { id: material.id, type: 'material' });
      return;
    }
    const preset = useUserImperativePresetsStore.getState().userPresets.find((own) => own.id === last.presetId);
    if (preset) playPreset(preset, { id: preset.id, type: 'preset' }, last.params);
  };

  const playingItem = playing &&
    items[playing.scope ?? 'user'].find(({ id: other, type }) => other === playing.id && type === playing.type);
  /** What plays may have been edited on another page. */
  const playNewest = (item: ItemName) => {
    const { currentMaterial, currentPreset } = preview.store.getState();
    const newest = playingItem?.data;
    if (!newest) return;
    if (currentMaterial) {
      if (contentOf(newest as Material) !== contentOf(currentMaterial)) playMaterial(newest as Material, item);
    } else if (currentPreset && (newest as PlayablePreset)._sourceCode !== currentPreset._sourceCode) {
      playPreset(newest as PlayablePreset, item, memory?.get(item.id));
    }
  };

  const follow = useEffectEvent(() => {
    if (stopped || !memory) return;
    if (!asked) {
      if (playing) return playNewest(playing);
      return void restore().catch((error) => console.error('[Preview] 恢复最后素材失败:', error));
    }
    choices();
    if (!found) {
      if (asked.type === 'material') appToast.error('toast.materialNotFound');
      return leaveForLibrary();
    }
    if (asked.type === 'material') playMaterial(found as Material, asked);
    else playPreset(found as PlayablePreset, asked, memory.get(asked.id) ?? route.savedParams);
  });
  const isReady = memory !== null;
  useEffect(() => {
    if (isHere && isReady) follow();
  }, [isHere, isReady, route, found]);

  const playingScope = playing ? playing.scope : asked?.scope ?? route.scope;

  const switchTo = useCallback((item: ItemName) => {
    choices();
    if (isSame(playing ?? (stopped ? null : asked), item)) {
      preview.clear();
      setPlaying(null);
      return replaceRoute({ stopped: true, scope: item.scope });
    }
    preview.materials.stopAudioResponseLoop();
    setPlaying(item);
    const named = item.type === 'preset'
      ? { presetId: item.id, savedParams: memory?.get(item.id) }
      : { materialId: item.id };
    replaceRoute({ ...named, source: item.type, scope: item.scope });
  }, [asked, choices, memory, playing, preview, replaceRoute, stopped]);

  const changeParams = useCallback((changes: PresetParams) => {
    preview.presets.updatePresetParams(changes);
    const { currentPreset, presetParams } = preview.store.getState();
    if (currentPreset) memory?.set(currentPreset.id, presetParams);
  }, [memory, preview]);

  return {
    /** The side of the library that the drawer shows. */
    items: items[scope],
    playing: playing ?? asked,
    playingScope,
    title: (found ?? playingItem?.data)?.name,
    /** Something was asked for and nothing plays yet. */
    isLoading: !stopped && asked !== null && !playing,
    switchTo,
    changeParams,
  };
}
