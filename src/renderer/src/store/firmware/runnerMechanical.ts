import {
  buildMechConfirmPayload,
  checkImageAddress,
  crc32Firmware,
  fetchFirmware,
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
  cutShort,
  ensureImageIsFor,
  type FirmwareUpgradeContext,
  type FirmwareUpgradeRunner,
  whileAlive,
} from './procedure';
import { waitForDeviceReboot } from './reboot';
import { untilReplugged } from './replug';
import { useFirmwareUpgradeSession } from './upgradeSession';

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
  const { go } = context.actions;
  go('pollingReady');
  const [versionInfo, image] = await alive(
    Promise.all([hidMechGetVersionInfo([1], keyboard), fetchFirmware(context.state.firmwareUrl)]),
  );
  go('fetchingFirmware');
  const payload = buildMechConfirmPayload(image, versionInfo, crc32Firmware(image));
  go('confirmingFirmware');
  ensureImageIsFor(keyboard, context);
  await alive(hidMechConfirmUpgradeInfo(payload, keyboard));
  return image;
}

async function write(image: Uint8Array, keyboard: IHIDDevice, context: FirmwareUpgradeContext) {
  const alive = whileAlive(context);
  const { go } = context.actions;
  go('startingTransfer');
  await alive(hidMechStartUpgrade(keyboard));
  go('writingData');
  await alive(hidMechTransferUpgradeData(image, keyboard));
  go('finalizing');
  await alive(hidMechDfuComplete(keyboard));
  await alive(hidMechEndDfu(keyboard));
}

/** The keyboard takes the image in an upgrade mode of its own, on its normal connection, and then restarts. */
export const firmwareUpgradeRunnerMechanical: FirmwareUpgradeRunner = {
  mode: 'mechanical',
  async run(context) {
    const { state: { mainDevice, vendorId, productId, firmwareUrl }, meta: { isAlive } } = context;
    const { resetUpgradeUi } = useFirmwareUpgradeSession.getState();
    if (!mainDevice) {
      appToast.error('toast.mechanicalUpgradeNoDevice');
      return resetUpgradeUi();
    }
    checkImageAddress(firmwareUrl);
    await enterUpgradeMode(mainDevice, context);
    const image = await announce(mainDevice, context);
    await write(image, mainDevice, context).catch(cutShort);
    const end = await whileAlive(context)(waitForDeviceReboot(vendorId, productId, isAlive));
    if (end === 'rebooted') complete(context, 'toast.firmwareUpgradeComplete');
    else complete(context, 'toast.firmwareWrittenWaitReboot', untilReplugged(context.state));
    resetUpgradeUi();
  },
};
