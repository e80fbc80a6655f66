/*
 * Describes board 12913 as one config entry: capabilities, back light, key layout, music grid and
 * behaviour. The entry joins shared constants with the layout module beside it.
 * `axisTypeList_12913` is also used by board 12700, so a change to it shows there as well.
 */
import { cableCommunication, defaultPerformanceModeList, keyboardIdentity, lightingTabs } from '../constants';
import { standardBackLightEffect } from '../lightEffects';
import { musicGrid } from '../musicGrid';
import type { AxisTypeEntry, DeviceConfigEntry } from '../types';
import { keyboardLayout_12913 } from './layout';

export const axisTypeList_12913: readonly AxisTypeEntry[] = [{ value: '0', textValue: 'Quarrow', color: 'bg-red-500' }];

/**
 * Each row maps numbers to runs of key names parted by spaces. Counted on from its number, a run
 * has to end before the next begins: the twelve names from `CapsLock` to `Quote` take 1 to 12,
 * which leaves 13 free before `Enter` at 14. The last row alone begins at 0.
 */
export const musicLayout_12913 = musicGrid([
  { 1: 'Escape', 3: 'F1 F2 F3 F4 F5 F6 F7 F8 F9 F10 F11 F12 Delete' },
  { 1: 'Backquote Digit1 Digit2 Digit3 Digit4 Digit5 Digit6 Digit7 Digit8 Digit9 Digit0 Minus Equal Backspace' },
  { 1: 'Tab KeyQ KeyW KeyE KeyR KeyT KeyY KeyU KeyI KeyO KeyP BracketLeft BracketRight Backslash', 16: 'PageUp' },
  { 1: 'CapsLock KeyA KeyS KeyD KeyF KeyG KeyH KeyJ KeyK KeyL Semicolon Quote', 14: 'Enter', 16: 'PageDown' },
  { 1: 'ShiftLeft KeyZ KeyX KeyC KeyV KeyB KeyN KeyM Comma Period Slash', 13: 'ShiftRight', 15: 'ArrowUp End' },
  {
    0: 'ControlLeft MetaLeft AltLeft',
    6: 'Space',
    9: 'AltRight WakeUp ControlRight',
    14: 'ArrowLeft ArrowDown ArrowRight',
  },
]);

export const keyboard_12913: DeviceConfigEntry = {
  identity: keyboardIdentity(12913),
  communication: cableCommunication,
  capabilities: {
    common: { usbTransferRate: '8k' },
    keyboard: {
      keyboardType: 'magneticAxis',
      keyboardModeType: 'triMode',
      supportOnboard: true,
      supportAdvancedKey: true,
    },
  },
  lighting: {
    effects: { backLightEffect: standardBackLightEffect },
    tabList: [lightingTabs.back],
  },
  layout: { keyboard: keyboardLayout_12913, music: musicLayout_12913 },
  behavior: { performanceModeList: defaultPerformanceModeList, axisTypeList: axisTypeList_12913 },
};
