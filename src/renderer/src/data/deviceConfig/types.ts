import type { CodeName } from '@shared/keyboard';
import type { CommandTable } from '@shared/protocol';
import type { PictureName } from '../pictureNames';

/** One drawn key. Its place and size are in rem, from the top left corner of the board. */
export interface LayoutKey {
  /** Missing, like `keyCode` and `code`, on a key that has no legend of its own in `allkeys`. */
  id?: number;
  keyCode?: number;
  code?: CodeName;
  /** The legend: the main line, then the other symbols on the cap. */
  key: readonly string[];
  /** What the key does from the factory; its slot is found by these bytes. */
  codeValue: readonly string[];
  left: number;
  top: number;
  width: number;
  height: number;
  /** Where its slot begins in every key table: 3 times the slot. Missing on a key without a slot. */
  index?: number;
}

export type LayoutRow = readonly LayoutKey[];

export interface KeyboardLayoutConfig {
  /** Size of the board, as a length in rem: "67rem". */
  width: string;
  height: string;
  layout: readonly LayoutRow[];
  /** The keys of the ISO variant, on a board of the same size. */
  layout_UK?: readonly LayoutRow[];
}

/** 6 rows of 19 cells: where the music effects find each key. */
export type MusicGrid = readonly (readonly (CodeName | null)[])[];

export interface DeviceLayouts {
  keyboard?: KeyboardLayoutConfig;
  keyboard_UK?: KeyboardLayoutConfig;
  music?: MusicGrid;
  music_UK?: MusicGrid;
}

export type LightParameter = 'light_level' | 'light_speed' | 'light_trend' | 'light_RGB' | 'single_multi_light'
  | 'changeColor' | 'light_interaction' | 'light_custom_breath' | 'light_custom_breath_speed';

export interface LightEffectEntry {
  /** Chinese, and the key of its translation. */
  label: string;
  /** The byte that names the effect in its light zone. */
  value: number;
  icon: string;
  /** The group that shows it: 0 dynamic, 1 interactive, 2 custom. */
  type: 0 | 1 | 2;
  /** The controls that it needs; none means off. */
  effect: readonly LightParameter[];
}

export interface LightingTab {
  label: string;
  /** 0 back light, 1 logo light, 2 side light, 3 music. */
  value: 0 | 1 | 2 | 3;
}

export interface PerformanceModeEntry {
  label: string;
  /** Step of the travel values in millimetres. */
  step: number;
  setValue: number;
}

export interface OnboardConfigEntry {
  id: number;
  /** Held with Fn, this key chooses the profile on the keyboard. */
  key: string;
}

export interface AxisTypeEntry {
  /** The number that a key's travel record stores, as a decimal text. */
  value: string;
  textValue?: string;
  color: string;
}

export interface ShowcaseImageVariant {
  id: string;
  img: PictureName;
  darkImg?: PictureName;
  swatchClass: string;
}

export interface DeviceIdentity {
  productId: number;
  vendorId: number;
  usagePage: number;
  usage: number;
  deviceType: 'keyboard';
  isDongle?: boolean;
}

export interface DeviceCommunication {
  protocol: CommandTable;
  /** Bytes of one report after its id. */
  dataLength: number;
}

export interface DeviceCapabilities {
  common?: { usbTransferRate?: '8k' | '1k' };
  keyboard: {
    keyboardType: 'magneticAxis' | 'mechanical';
    keyboardModeType: 'triMode';
    supportAdvancedKey: boolean;
    supportOnboard?: boolean;
    supportWireless?: boolean;
    supportKeyboardVoltageIndicator?: boolean;
  };
}

/** A receiver passes on what its keyboard says, so it has only this. */
export interface ReceiverEntry {
  identity: DeviceIdentity;
  communication: DeviceCommunication;
}

/** One model of keyboard. */
export interface DeviceConfigEntry extends ReceiverEntry {
  capabilities: DeviceCapabilities;
  lighting: {
    effects: {
      backLightEffect: readonly LightEffectEntry[];
      logoLightEffect?: readonly LightEffectEntry[];
      sideLightEffect?: readonly LightEffectEntry[];
    };
    tabList: readonly LightingTab[];
  };
  layout: DeviceLayouts;
  visual?: {
    showcaseImageVariants?: readonly ShowcaseImageVariant[];
    rectBackgroundImageMap?: { light: PictureName; dark: PictureName };
  };
  behavior: {
    performanceModeList: readonly PerformanceModeEntry[];
    axisTypeList?: readonly AxisTypeEntry[];
    onboardConfigList?: readonly OnboardConfigEntry[];
  };
}
