import type { IHIDDevice } from '@/apis/hid';
import type { FirmwareUpgradeMode } from '@/lib/firmwareUpgrade';
import { appToast } from '@/locales/appToast';
import { type BootloaderCandidate, type BootloaderConnection, gone } from './bootloaders';
import { untilReplugged } from './replug';
import type { FirmwareUpgradeStep } from './steps';
import { type UpgradeTarget, useFirmwareUpgradeSession } from './upgradeSession';

/** What a procedure is told, and what the overlay does for it. */
export interface FirmwareUpgradeContext {
  state: UpgradeTarget & {
    image: Uint8Array;
    /** The product that the image is for. */
    firmwareProductId: number;
    /** The connected keyboard; none for one that was found in its bootloader. */
    mainDevice?: IHIDDevice;
  };
  actions: {
    go(step: FirmwareUpgradeStep): void;
    waitForBootloaderPick(): Promise<BootloaderConnection | 'abort'>;
    refreshBootloaderList(vendorId: number, productId: number): Promise<BootloaderCandidate[]>;
    setBootCandidates(list: BootloaderCandidate[]): void;
    setSelectedKey(key: string): void;
  };
  meta: {
    /** False once the overlay has closed. */
    isAlive(): boolean;
  };
}

export interface FirmwareUpgradeRunner {
  mode: FirmwareUpgradeMode;
  run(context: FirmwareUpgradeContext): Promise<void>;
}

/** The overlay has closed: the procedure ends where it stands, and nobody is told. */
export class Abandoned extends Error {}

/** Goes on only while the overlay is open. */
export const whileAlive = ({ meta }: FirmwareUpgradeContext) => async <T>(work: T | Promise<T>): Promise<T> => {
  const result = await work;
  if (!meta.isAlive()) throw new Abandoned();
  return result;
};

/** The image is written. Whether the keyboard works is known only of one that has come back. */
export function complete({ state, actions }: FirmwareUpgradeContext, isBack: boolean): void {
  actions.go('completed');
  if (isBack) appToast.success('toast.firmwareUpgradeComplete');
  else appToast.success('toast.firmwareWrittenWaitReboot', undefined, untilReplugged(state));
  useFirmwareUpgradeSession.getState().resetUpgradeUi();
}

/** Stands where a write begins: an image for another model would leave a dead keyboard. */
export function ensureImageIsFor(device: IHIDDevice, { state }: FirmwareUpgradeContext): void {
  const info = device.getDeviceInfo();
  const isMeant = info?.vendorId === state.vendorId && info.productId === state.productId;
  if (isMeant && state.firmwareProductId === state.productId) return;
  console.error('[Firmware] an image for', state.firmwareProductId, 'was kept from', info);
  throw gone();
}
