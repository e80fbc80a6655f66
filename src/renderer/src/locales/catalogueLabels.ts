/*
 * Turns the fixed Chinese labels of the device catalogue into texts of the chosen language. A
 * label is looked up in the table, its key gets "device." in front, and the translating function
 * makes the text from that. The compiler checks the table's values against the text keys, so a
 * renamed key shows up here.
 */
import { translate } from './service';
import type { TextKey } from './keys';

/**
 * Goes through the union of keys one by one: `device.effects.wave` leaves `effects.wave`, and a
 * key outside "device" falls away as never.
 */
type DeviceKey = TextKey extends infer K ? (K extends `device.${infer Below}` ? Below : never) : never;

/** The device catalogue names effects, lights and modes by fixed labels: each with its key below "device". */
export const EFFECT_LABEL_KEY_MAP = {
  背光灯: 'backLight',
  logo灯: 'logoLight',
  侧光灯: 'sideLight',
  音乐律动: 'musicReactive',
  动态光效: 'lightTypes.dynamic',
  互动灯效: 'lightTypes.interactive',
  自定义灯效: 'lightTypes.custom',
  逐浪流光: 'effects.wave',
  彩云漫卷: 'effects.cloud',
  霓虹幻彩: 'effects.neon',
  旋光流转: 'effects.vortex',
  百花绽光: 'effects.flower',
  逐光轻飏: 'effects.fly',
  流光穿键: 'effects.rain',
  光雨轻落: 'effects.flow',
  光谱漫溢: 'effects.mixColor',
  光影呼吸: 'effects.breathe',
  恒耀常明: 'effects.static',
  波光涟漪: 'effects.ripple',
  激光锐芒: 'effects.click',
  单点聚光: 'effects.reaction',
  光芒扩散: 'effects.speed',
  流光扫描: 'effects.scan',
  光影渐变: 'effects.change',
  金乌日晕: 'effects.musicSun',
  碧涛海浪: 'effects.musicSea',
  自定义: 'effects.custom',
  关闭: 'effects.close',
  波浪: 'effects.waveShort',
  彩云: 'effects.cloudShort',
  霓虹: 'effects.neonShort',
  回旋: 'effects.vortexShort',
  百花: 'effects.flowerShort',
  飞翔: 'effects.flyShort',
  穿越: 'effects.rainShort',
  下雨: 'effects.flowShort',
  光谱: 'effects.mixColorShort',
  呼吸: 'effects.breatheShort',
  常亮: 'effects.staticShort',
  涟漪: 'effects.rippleShort',
  激光: 'effects.clickShort',
  单点: 'effects.reactionShort',
  扩散: 'effects.speedShort',
  扫描: 'effects.scanShort',
  渐变: 'effects.changeShort',
  平衡: 'powerModes.balanced',
  电竞: 'powerModes.esports',
  狂暴: 'powerModes.rage',
  极限: 'powerModes.extreme',
} as const satisfies Record<string, DeviceKey>;

type Translate = (key: TextKey, options: { defaultValue: string }) => string;

/**
 * Asks for own entries only: with `in`, a name such as "constructor" would pass for a label.
 */
const isKnown = (label: string): label is keyof typeof EFFECT_LABEL_KEY_MAP =>
  Object.hasOwn(EFFECT_LABEL_KEY_MAP, label);

/** A label that the table lacks, such as a name given by the user, comes back unchanged. */
export function localizeLabel(label: string, t: Translate = translate): string {
  // 逐浪流光 asks for `device.effects.wave`; the label itself goes along as the text to fall back on.
  return isKnown(label) ? t(`device.${EFFECT_LABEL_KEY_MAP[label]}`, { defaultValue: label }) : label;
}
