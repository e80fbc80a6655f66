import type { PresetParam } from '@/data/presets';

/** How a picture becomes light: the same for the screen and the camera. */
export const pictureParams = {
  pictureMode: {
    name: '图像模式',
    type: 'select',
    default: 'Vivid',
    options: [
      { label: '标准', value: 'Standard' },
      { label: '电影', value: 'Cinema' },
      { label: '黑白', value: 'Mono' },
      { label: '鲜艳', value: 'Vivid' },
      { label: '主色调', value: 'Dominant' },
    ],
  },
  hueShift: { name: '色相偏移', type: 'number', default: 0, min: -180, max: 180, step: 10 },
  brightness: { name: '亮度', type: 'number', default: 0, min: -100, max: 100, step: 10 },
  saturation: { name: '饱和度', type: 'number', default: 0, min: -100, max: 100, step: 10 },
  blur: { name: '模糊', type: 'boolean', default: false },
  cols: { name: '列数', type: 'number', default: 28, min: 8, max: 64, step: 4 },
  rows: { name: '行数', type: 'number', default: 20, min: 5, max: 40, step: 5 },
} as const satisfies Record<string, Omit<PresetParam, 'key'>>;
