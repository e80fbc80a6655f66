import type { Material } from '@/apis/service';
import { useMaterialStore } from '@/store/materials';
import { useUserImperativePresetsStore } from '@/store/presets';

const none: Material[] = [];

/** For lists in which they stand behind the user's presets: shown before those, they would move away under the pointer. */
export function useDrawnMaterials(): Material[] {
  const materials = useMaterialStore((state) => state.materials);
  return useUserImperativePresetsStore((state) => state.areRead) ? materials : none;
}
