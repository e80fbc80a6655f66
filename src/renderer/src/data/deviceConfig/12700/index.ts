/*
 * Describes board 12700 as one config entry, put together from shared constants, its own light
 * effects and its layouts. The `axisTypeList` is that of 12913, and the music grid is derived from
 * that of 12924, so changes to those boards reach this one too.
 */
import type { CodeName } from '@shared/keyboard';
import { axisTypeList_12913 } from '../12913';
import { musicLayout_12924 } from '../12924';
import { cableCommunication, defaultPerformanceModeList, keyboardIdentity, lightingTabs } from '../constants';
import { lightEffect, lightOff, standardBackLightEffect } from '../lightEffects';
import type { DeviceConfigEntry } from '../types';
import { keyboardLayout_12700 } from './layout';

export const logoLightEffect_12700 = [
  lightEffect(0, 0, '波浪', ['light_level', 'light_speed']),
  lightEffect(1, 0, '光谱', ['light_level', 'light_speed']),
  lightEffect(2, 0, '呼吸', ['light_level', 'light_speed', 'light_RGB']),
  lightEffect(3, 0, '常亮', ['light_level', 'light_RGB']),
  lightOff(4),
];

/**
 * The same effects have other numbers here than in the logo list: 呼吸 is 0 instead of 2, 常亮 is 1
 * instead of 3. The two lists are therefore not interchangeable.
 */
export const sideLightEffect_12700 = [
  lightEffect(0, 0, '呼吸', ['light_level', 'light_speed', 'light_RGB']),
  lightEffect(1, 0, '常亮', ['light_level', 'light_RGB']),
  lightOff(2),
];

/** Where the other board has Fn and the menu key, this one has the right Windows key and Fn. */
const exchanged: Partial<Record<CodeName, CodeName>> = { WakeUp: 'MetaRight', App: 'WakeUp' };
/**
 * Each name is looked up once, so `App` becomes `WakeUp` and does not go on to `MetaRight`, as it
 * could with two replacements in turn. Empty places and names outside the table pass through
 * unchanged.
 */
const musicLayout_12700 = musicLayout_12924.map((row) => row.map((name) => (name && exchanged[name]) ?? name));

export const keyboard_12700: DeviceConfigEntry = {
  identity: keyboardIdentity(12700),
  communication: cableCommunication,
  capabilities: {
    keyboard: { keyboardType: 'mechanical', keyboardModeType: 'triMode', supportAdvancedKey: false },
  },
  lighting: {
    effects: {
      backLightEffect: standardBackLightEffect,
      logoLightEffect: logoLightEffect_12700,
      sideLightEffect: sideLightEffect_12700,
    },
    tabList: [lightingTabs.back, lightingTabs.logo, lightingTabs.side, lightingTabs.music],
  },
  layout: { keyboard: keyboardLayout_12700, music: musicLayout_12700 },
  behavior: { performanceModeList: defaultPerformanceModeList, axisTypeList: axisTypeList_12913 },
};
