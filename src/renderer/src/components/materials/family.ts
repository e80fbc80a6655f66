import type { Material } from '@/apis/service';
import { PresetType } from '@/data/presets';
import type { CodePreset } from '@/store/presets';

export type MaterialFamily = 'purple' | 'emerald' | 'cyan';

interface Family {
  colour: MaterialFamily;
  label: string;
}

const ambient: Family = { colour: 'cyan', label: '动态效果' };
const families: Readonly<Record<number, Family | undefined>> = {
  [PresetType.spectrum.value]: { colour: 'purple', label: '音乐律动' },
  [PresetType.screen.value]: { colour: 'emerald', label: '屏幕映射' },
};

export const isPreset = (data: Material | CodePreset): data is CodePreset => 'mode' in data;

/** Colour and name of its kind. Keyframe materials are all of one. */
export const familyOf = (data: Material | CodePreset): Family => (isPreset(data) ? families[data.category] : undefined) ?? ambient;
