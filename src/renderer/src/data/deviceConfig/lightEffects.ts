/*
 * Builds the lists of light effects that the models offer. One table keeps a short and a long name
 * for each common effect, commonEffects picks one of them and makes the entries through
 * lightEffect, and the two back light lists add the custom effect and off at the end. Place and
 * value are separate things: the place in the list sets the order, while the value identifies the
 * effect.
 */
import type { LightEffectEntry, LightParameter } from './types';

/**
 * Taken from the entry type, so a new group there is accepted here without a second change.
 */
type Group = LightEffectEntry['type'];

/**
 * Value and group are both numbers, so swapping two small ones, such as 1 and 0, still compiles
 * and yields another effect in another group.
 */
export const lightEffect = (
  value: number,
  type: Group,
  label: string,
  effect: readonly LightParameter[],
): LightEffectEntry => ({ label, value, icon: '', type, effect });

/**
 * The empty list of controls marks the entry as off. The value is a parameter because it differs
 * by zone: 4 for the logo of 12924, 18 for the back light.
 */
export const lightOff = (value: number) => lightEffect(value, 2, '关闭', []);

/** The back light effects that every keyboard has: id, group, short name, long name, controls. */
const common: readonly (readonly [number, Group, string, string, readonly LightParameter[]])[] = [
  [0, 0, '波浪', '逐浪流光', ['light_level', 'light_speed', 'light_trend', 'light_RGB']],
  [1, 0, '彩云', '彩云漫卷', ['light_level', 'light_speed', 'light_trend', 'light_RGB']],
  [2, 0, '霓虹', '霓虹幻彩', ['light_level', 'light_speed', 'light_trend']],
  [3, 0, '回旋', '旋光流转', ['light_level', 'light_speed', 'light_trend', 'light_RGB', 'single_multi_light']],
  [4, 0, '百花', '百花绽光', ['light_level', 'light_speed', 'single_multi_light']],
  [5, 0, '飞翔', '逐光轻飏', ['light_level', 'light_speed', 'light_RGB']],
  [6, 0, '穿越', '流光穿键', ['light_level', 'light_speed', 'light_RGB', 'single_multi_light']],
  [7, 0, '下雨', '光雨轻落', ['light_level', 'light_speed', 'light_RGB', 'single_multi_light']],
  [8, 0, '光谱', '光谱漫溢', ['light_level', 'light_speed']],
  [9, 0, '呼吸', '光影呼吸', ['light_level', 'light_speed', 'light_RGB']],
  [10, 0, '常亮', '恒耀常明', ['light_level', 'light_speed', 'light_RGB']],
  [11, 1, '涟漪', '波光涟漪', ['light_level', 'light_speed', 'light_RGB']],
  [12, 1, '激光', '激光锐芒', ['light_level', 'light_speed', 'light_RGB']],
  [13, 1, '单点', '单点聚光', ['light_level', 'light_speed', 'light_RGB']],
  [14, 1, '扩散', '光芒扩散', ['light_level', 'light_trend']],
  [15, 1, '扫描', '流光扫描', ['light_level', 'light_RGB']],
  [16, 1, '渐变', '光影渐变', ['light_level', 'changeColor']],
];

/**
 * The entries are new on each call, but their control lists are the table's own arrays, shared by
 * all models.
 */
const commonEffects = (names: 'short' | 'long') =>
  common.map(([value, type, short, long, effect]) =>
    lightEffect(value, type, names === 'short' ? short : long, effect)
  );

/**
 * Custom and off follow directly on the common 0 to 16, so a model's own effects must be numbered
 * from 19 up, as those of 12737 are.
 */
const CUSTOM = 17;
const OFF = 18;

/**
 * The custom effect has only a brightness control here, without the two breathing controls of the
 * other list.
 */
export const standardBackLightEffect: readonly LightEffectEntry[] = [
  ...commonEffects('short'),
  lightEffect(CUSTOM, 2, '自定义', ['light_level']),
  lightOff(OFF),
];

/** Long names, a breathing custom effect, and what the model has beside the common effects. */
export const breathingBackLightEffect = (...own: LightEffectEntry[]): readonly LightEffectEntry[] => [
  ...commonEffects('long'),
  ...own,
  lightEffect(CUSTOM, 2, '自定义', ['light_level', 'light_custom_breath', 'light_custom_breath_speed']),
  lightOff(OFF),
];
