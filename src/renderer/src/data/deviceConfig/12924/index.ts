/*
 * Puts together the configuration entry of the keyboard with product id 12924 from shared parts
 * and tables of its own. The light effects, switch types, pictures and music grid are built first
 * as constants, and the entry at the end refers to them. The device catalogue stores that entry
 * under its product id, and the lookups of layout, protocol and features read it from there.
 */
import { cableCommunication, defaultPerformanceModeList, keyboardIdentity, lightingTabs } from '../constants';
import { breathingBackLightEffect, lightEffect, lightOff } from '../lightEffects';
import { musicGrid } from '../musicGrid';
import type { AxisTypeEntry, DeviceConfigEntry, ShowcaseImageVariant } from '../types';
import { keyboardLayout_12924 } from './layout';

/**
 * Nothing is passed in, so the list is the common effects 0 to 16, then custom (17) and off (18).
 */
export const backLightEffect_12924 = breathingBackLightEffect();

/**
 * These values count within the logo zone alone: breathing is 2 here but 9 in the back light list,
 * and off is 4 instead of 18.
 */
export const logoLightEffect_12924 = [
  lightEffect(0, 0, '逐浪流光', ['light_level', 'light_speed', 'light_RGB']),
  lightEffect(1, 0, '光谱漫溢', ['light_level', 'light_speed']),
  lightEffect(2, 0, '光影呼吸', ['light_level', 'light_speed', 'light_RGB']),
  lightEffect(3, 0, '恒耀常明', ['light_level', 'light_RGB']),
  lightOff(4),
];

export const axisTypeList_12924: readonly AxisTypeEntry[] = [
  { value: '0', textValue: 'NebriteRGB', color: 'bg-red-500' },
];

export const showcaseImageVariants_12924: readonly ShowcaseImageVariant[] = [
  { id: '12924', img: '12924', darkImg: '12924', swatchClass: 'bg-neutral-800' },
];

/**
 * A number is the column of the first key in its run: AltRight begins at 10, so WakeUp lands at
 * 11. Columns that no run covers stay null. A run must end by column 18, or its row grows beyond
 * 19 cells.
 */
export const musicLayout_12924 = musicGrid([
  { 1: 'Escape', 3: 'F1 F2 F3 F4', 8: 'F5 F6 F7 F8 F9 F10 F11 F12 PrintScreen ScrollLock Pause' },
  {
    1: 'Backquote Digit1 Digit2 Digit3 Digit4 Digit5 Digit6 Digit7 Digit8 Digit9 Digit0 Minus Equal',
    15: 'Backspace Insert Home PageUp',
  },
  {
    1: 'Tab KeyQ KeyW KeyE KeyR KeyT KeyY KeyU KeyI KeyO KeyP BracketLeft BracketRight Backslash',
    16: 'Delete End PageDown',
  },
  { 1: 'CapsLock KeyA KeyS KeyD KeyF KeyG KeyH KeyJ KeyK KeyL Semicolon Quote', 14: 'Enter' },
  { 1: 'ShiftLeft KeyZ KeyX KeyC KeyV KeyB KeyN KeyM Comma Period Slash', 14: 'ShiftRight', 17: 'ArrowUp' },
  {
    0: 'ControlLeft',
    2: 'MetaLeft AltLeft',
    7: 'Space',
    10: 'AltRight WakeUp',
    14: 'App ControlRight ArrowLeft ArrowDown ArrowRight',
  },
]);

/**
 * The layout offers no ISO variant, so a factory table that contains K45 still gets this same
 * board.
 */
export const keyboard_12924: DeviceConfigEntry = {
  identity: keyboardIdentity(12924),
  communication: cableCommunication,
  capabilities: {
    common: { usbTransferRate: '1k' },
    keyboard: {
      keyboardType: 'magneticAxis',
      keyboardModeType: 'triMode',
      supportOnboard: false,
      supportAdvancedKey: true,
    },
  },
  lighting: {
    effects: { backLightEffect: backLightEffect_12924, logoLightEffect: logoLightEffect_12924 },
    tabList: [lightingTabs.back, lightingTabs.logo, lightingTabs.music],
  },
  layout: { keyboard: keyboardLayout_12924, music: musicLayout_12924 },
  visual: { showcaseImageVariants: showcaseImageVariants_12924 },
  behavior: { performanceModeList: defaultPerformanceModeList, axisTypeList: axisTypeList_12924 },
};
