/*
 * Describes board 12737 as one config entry with a single lighting tab, the back light. Its effect
 * list comes from `breathingBackLightEffect`, which is handed the effects numbered 19 and 20, and
 * its key positions from the layout module beside it. Neither a music grid nor an `axisTypeList`
 * is given.
 */
import { cableCommunication, defaultPerformanceModeList, keyboardIdentity, lightingTabs } from '../constants';
import { breathingBackLightEffect, lightEffect } from '../lightEffects';
import type { DeviceConfigEntry } from '../types';
import { keyboardLayout_12737_Ardley } from './layout';

export const backLightEffect_12737_Ardley = breathingBackLightEffect(
  lightEffect(19, 0, '金乌日晕', ['light_level', 'light_speed']),
  lightEffect(20, 0, '碧涛海浪', ['light_level', 'light_speed', 'light_trend', 'light_interaction']),
);

export const keyboard_12737_Ardley: DeviceConfigEntry = {
  identity: keyboardIdentity(12737),
  communication: cableCommunication,
  capabilities: {
    keyboard: { keyboardType: 'magneticAxis', keyboardModeType: 'triMode', supportAdvancedKey: true },
  },
  lighting: {
    effects: { backLightEffect: backLightEffect_12737_Ardley },
    tabList: [lightingTabs.back],
  },
  layout: { keyboard: keyboardLayout_12737_Ardley },
  behavior: { performanceModeList: defaultPerformanceModeList },
};
