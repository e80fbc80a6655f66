import { useMemo } from 'react';
import { useMaterialStore } from '@/store/materials';
import { useNetworkImperativePresetsStore, useUserImperativePresetsStore } from '@/store/presets';
import type { DrawerItem } from '../drawer/items';

/** What can be played from here, in the order of the drawer. */
export function useItems(): Record<'user' | 'network', DrawerItem[]> {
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
