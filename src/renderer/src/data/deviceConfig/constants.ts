/*
 * Holds the building blocks that model entries share: identity, wired communication, light tabs,
 * performance modes and onboard profiles. Entries refer to these objects or spread them, so a
 * change here reaches each model that uses them.
 */
import { ApiConstants, GamingKeyboard2, standardUsage, standardUsagePage, standardVendorId } from '@shared/protocol';
import type {
  DeviceCommunication,
  DeviceIdentity,
  LightingTab,
  OnboardConfigEntry,
  PerformanceModeEntry,
} from './types';

/** What every model shares with the others. */

export const commandInterface = {
  usagePage: standardUsagePage.STANDARD,
  usage: standardUsage.STANDARD,
  deviceType: 'keyboard',
} as const;

/**
 * Fixes the vendor id to the standard one. A device of another vendor has to spread
 * commandInterface into an identity of its own, as the receiver does.
 */
export const keyboardIdentity = (productId: number): DeviceIdentity => ({
  productId,
  vendorId: standardVendorId.STANDARD,
  ...commandInterface,
});

export const cableCommunication: DeviceCommunication = {
  protocol: GamingKeyboard2,
  dataLength: ApiConstants.DEFAULT_DATA_LENGTH,
};

export const lightingTabs = {
  back: { label: '背光灯', value: 0 },
  logo: { label: 'logo灯', value: 1 },
  side: { label: '侧光灯', value: 2 },
  music: { label: '音乐律动', value: 3 },
} as const satisfies Record<string, LightingTab>;

/**
 * setValue is the step in thousandths of a millimetre, so the two must change together: 0.005 goes
 * with 5.
 */
export const defaultPerformanceModeList: readonly PerformanceModeEntry[] = [
  { label: '平衡', step: 0.02, setValue: 20 },
  { label: '电竞', step: 0.01, setValue: 10 },
  { label: '狂暴', step: 0.005, setValue: 5 },
  { label: '极限', step: 0.001, setValue: 1 },
];

export const defaultOnboardConfigList: readonly OnboardConfigEntry[] = [
  { id: 0, key: 'U' },
  { id: 1, key: 'I' },
  { id: 2, key: 'O' },
];
