import type { Material } from '@/apis/service';
import { PresetType } from '@/data/presets';
import type { CodePreset } from '@/store/presets';

/** One thing of a library: a program that paints, or shapes with keyframes. */
export type LibraryItem = Material | CodePreset;

/** Every kind of effect has its colour. */
export type MaterialColor = 'purple' | 'emerald' | 'cyan';

interface Family {
  color: MaterialColor;
  label: string;
}

export const families = {
  spectrum: { color: 'purple', label: '音乐律动' },
  screen: { color: 'emerald', label: '屏幕映射' },
  ambient: { color: 'cyan', label: '动态效果' },
} as const satisfies Record<string, Family>;

export type MaterialTypeFilter = 'all' | keyof typeof families;

export const isPreset = (item: LibraryItem): item is CodePreset => 'mode' in item;

/** Keyframe materials are all of one family. */
function familyOf(item: LibraryItem): Family {
  if (!isPreset(item)) return families.ambient;
  if (item.category === PresetType.spectrum.value) return families.spectrum;
  return item.category === PresetType.screen.value ? families.screen : families.ambient;
}

export const getMaterialColor = (item: LibraryItem): MaterialColor => familyOf(item).color;
export const getMaterialTypeLabel = (item: LibraryItem): string => familyOf(item).label;

export const matchesMaterialTypeFilter = (item: LibraryItem, filter: MaterialTypeFilter): boolean =>
  filter === 'all' || item.category === PresetType[filter].value;
