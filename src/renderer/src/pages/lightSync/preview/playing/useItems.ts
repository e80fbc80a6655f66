import { useMemo } from 'react';
import { useDrawnMaterials } from '@/components/materials';
import { useMaterialStore } from '@/store/materials';
import { useNetworkImperativePresetsStore, useUserImperativePresetsStore } from '@/store/presets';
import { type DrawerItem, isSame, type ItemName, type Playable } from '../drawer/items';
import type { PlayablePreset } from '../engine';

/**
 * What can be played from here, in the order of the drawer. The network's are those that the library shows; what plays of
 * them stays when it shows others.
 */
export function useItems(playing: PlayablePreset | null): Record<'user' | 'network', DrawerItem[]> {
  const materials = useDrawnMaterials('allMaterials');
  const userPresets = useUserImperativePresetsStore((state) => state.allPresets);
  const networkPresets = useNetworkImperativePresetsStore((state) => state.networkPresets);
  const missing = playing && !networkPresets.some(({ id }) => id === playing.id) ? playing : null;
  return useMemo(() => ({
    user: [
      ...userPresets.map((data) =>
        ({ id: data.id, type: 'preset', scope: 'user', data, isFromNet: data.isFromNet }) as const
      ),
      ...materials.map((data) =>
        ({ id: data.id, type: 'material', scope: 'user', data, isFromNet: data.isFromNet }) as const
      ),
    ],
    network: [missing ?? [], networkPresets].flat().map((data) =>
      ({ id: data.id, type: 'preset', scope: 'network', data }) as const
    ),
  }), [materials, userPresets, networkPresets, missing]);
}

/** What a name stands for. The user's own need not be in the list that was read last. */
export function useNamed(name: ItemName | null, { network }: Record<'network', DrawerItem[]>): Playable | undefined {
  const material = useMaterialStore((state) => (name?.type === 'material' ? state.getMaterial(name.id) : undefined));
  const preset = useUserImperativePresetsStore((state) =>
    name?.type === 'preset' ? state.getUserPreset(name.id) : undefined
  );
  if (name?.scope === 'network') return network.find((item) => isSame(name, item));
  const data = material ?? preset;
  return name && data ? { ...name, data } as Playable : undefined;
}
