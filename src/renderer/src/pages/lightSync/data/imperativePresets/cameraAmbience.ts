import { PresetType, type PresetInfo } from '@/data/presets';
import { defineParams } from './params';
import { pictureParams } from './pictureParams';

export const cameraAmbienceParams = defineParams({
  mirror: { name: '镜像翻转', type: 'boolean', default: true, description: '水平翻转画面（自拍模式）' },
  ...pictureParams,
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
  params: cameraAmbienceParams.list,
};
