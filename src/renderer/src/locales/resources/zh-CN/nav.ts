/*
 * Chinese names of the pages and of the ways back.
 */
import type { Resources } from '../shape';

/**
 * Here `backToHub` and `backToHome` differ: one leads to the device centre, the other to the home
 * page.
 */
export const nav: Resources['nav'] = {
  lightSync: '灯光工坊',
  materialLibrary: '素材库',
  editor: '编辑器',
  materialPreview: '素材预览',
  musicReactive: '音乐律动',
  deviceControl: '设备控制',
  builtInLightEffect: '灯光',
  keySettings: '按键映射',
  customKeys: '自定义按键',
  advancedKeys: '高级键',
  keyTravel: '触发行程',
  axisCalibration: '轴体与校准',
  performance: '性能',
  otherSettings: '更多设置',
  backToHub: '返回设备中心',
  backToHome: '返回首页',
  gameInteraction: '游戏互动',
};
