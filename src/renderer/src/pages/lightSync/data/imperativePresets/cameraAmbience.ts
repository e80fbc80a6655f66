import { PresetType, type PresetInfo } from '@/data/presets';
import { defineParams } from './params';

const { list } = defineParams({
  mirror: { name: '镜像翻转', type: 'boolean', default: true, description: '水平翻转画面（自拍模式）' },
  pictureMode: {
    name: '图像模式', type: 'select', default: 'Vivid',
    options: [
      { label: '标准', value: 'Standard' }, { label: '电影', value: 'Cinema' }, { label: '黑白', value: 'Mono' },
      { label: '鲜艳', value: 'Vivid' }, { label: '主色调', value: 'Dominant' },
    ],
  },
  hueShift: { name: '色相偏移', type: 'number', default: 0, min: -180, max: 180, step: 10 },
  brightness: { name: '亮度', type: 'number', default: 0, min: -100, max: 100, step: 10 },
  saturation: { name: '饱和度', type: 'number', default: 0, min: -100, max: 100, step: 10 },
  blur: { name: '模糊', type: 'boolean', default: false },
  cols: { name: '列数', type: 'number', default: 28, min: 8, max: 64, step: 4 },
  rows: { name: '行数', type: 'number', default: 20, min: 5, max: 40, step: 5 },
});

/** Its picture needs the camera and the preview's stage, so the preview draws it; here is what it is. */
export const cameraAmbiencePreset: PresetInfo = {
  id: 'camera-ambience',
  name: '摄像头映射',
  icon: '📷',
  description: '将摄像头画面实时映射到键盘灯光上，支持镜像翻转和多种图像模式',
  category: PresetType.screen.value,
  mode: 'imperative',
  requires: { screen: { regions: 'grid', regionCount: 560, captureRate: 30 } },
  params: list,
};
