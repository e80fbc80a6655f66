/*
 * Upgrades a mechanical keyboard over the connection it already has: it enters upgrade mode, is
 * told what image comes, takes the image, and is then waited for while it restarts. The three
 * steps run strictly in that order on the same device. Each awaited call passes through
 * whileAlive, so once the overlay has closed the next result throws Abandoned and nothing further
 * is sent.
 */
import {
  buildMechConfirmPayload,
  crc32Firmware,
  hidMechConfirmUpgradeInfo,
  hidMechDfuComplete,
  hidMechEndDfu,
  hidMechEnterDfu,
  hidMechGetVersionInfo,
  hidMechOpenDevice,
  hidMechStartUpgrade,
  hidMechTransferUpgradeData,
} from '@/apis/firmware';
import type { IHIDDevice } from '@/apis/hid';
import { appToast } from '@/locales/appToast';
import {
  complete,
  ensureImageIsFor,
  type FirmwareUpgradeContext,
  type FirmwareUpgradeRunner,
  whileAlive,
} from './procedure';
import { waitForDeviceReboot } from './reboot';
import { useFirmwareUpgradeSession } from './upgradeSession';

/**
 * The image check stands before the first report, so a keyboard of another model has not been
 * touched when it is refused.
 */
async function enterUpgradeMode(keyboard: IHIDDevice, context: FirmwareUpgradeContext) {
  const alive = whileAlive(context);
  const { go } = context.actions;
  go('toBootLoader');
  ensureImageIsFor(keyboard, context);
  await alive(hidMechOpenDevice(keyboard));
  // It may enter and answer too late.
  useFirmwareUpgradeSession.getState().setFirmwareUploading(true);
  await alive(hidMechEnterDfu(keyboard));
  go('preparing');
}

async function announce(keyboard: IHIDDevice, context: FirmwareUpgradeContext) {
  const alive = whileAlive(context);
  const { state: { image }, actions: { go } } = context;
  go('pollingReady');
  // The keyboard's own answer goes into the confirm payload, so this has to come before the
  // payload is built.
  const versionInfo = await alive(hidMechGetVersionInfo([1], keyboard));
  const payload = buildMechConfirmPayload(image, versionInfo, crc32Firmware(image));
  go('confirmingFirmware');
  ensureImageIsFor(keyboard, context);
  await alive(hidMechConfirmUpgradeInfo(payload, keyboard));
}

async function write(keyboard: IHIDDevice, context: FirmwareUpgradeContext) {
  const alive = whileAlive(context);
  const { go } = context.actions;
  go('startingTransfer');
  await alive(hidMechStartUpgrade(keyboard));
  go('writingData');
  await alive(hidMechTransferUpgradeData(context.state.image, keyboard));
  go('finalizing');
  await alive(hidMechDfuComplete(keyboard));
  await alive(hidMechEndDfu(keyboard));
}

/** The keyboard takes the image in an upgrade mode of its own, on its normal connection, and then restarts. */
export const firmwareUpgradeRunnerMechanical: FirmwareUpgradeRunner = {
  mode: 'mechanical',
  async run(context) {
    const { state: { mainDevice, vendorId, productId }, meta: { isAlive } } = context;
    if (!mainDevice) {
      appToast.error('toast.mechanicalUpgradeNoDevice');
      return useFirmwareUpgradeSession.getState().resetUpgradeUi();
    }
    await enterUpgradeMode(mainDevice, context);
    await announce(mainDevice, context);
    await write(mainDevice, context);
    // No shorter limit is passed, so rebootWait.limit holds: 60 seconds. A timeout still
    // completes, but with the message that asks for a replug.
    const end = await whileAlive(context)(waitForDeviceReboot(vendorId, productId, isAlive));
    complete(context, end === 'rebooted');
  },
};
