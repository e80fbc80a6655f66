import type { Material } from '@/apis/service';
import { useMaterialStore } from '@/store/materials';
import { useUserImperativePresetsStore } from '@/store/presets';

const none: Material[] = [];

/**
 * For lists in which they stand behind the user's presets: shown before those, they would move away under the pointer.
 * The library looks at a part of them.
 */
export function useDrawnMaterials(look: 'materials' | 'allMaterials' = 'materials'): Material[] {
  const materials = useMaterialStore((state) => state[look]);
  return useUserImperativePresetsStore((state) => state.areRead) ? materials : none;
}
