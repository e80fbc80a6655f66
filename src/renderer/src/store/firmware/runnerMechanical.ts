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
  ensureImageIsFor,
  type FirmwareUpgradeContext,
  type FirmwareUpgradeRunner,
  whileAlive,
} from './procedure';
import { waitForDeviceReboot } from './reboot';
import { useFirmwareUpgradeSession } from './upgradeSession';

async function enterUpgradeMode(keyboard: IHIDDevice, context: FirmwareUpgradeContext) {
  const alive = whileAlive(context);
  const { go } = context.actions;
  go('toBootLoader');
  ensureImageIsFor(keyboard, context);
  await alive(hidMechOpenDevice(keyboard));
  await alive(hidMechEnterDfu(keyboard));
  useFirmwareUpgradeSession.getState().setFirmwareUploading(true);
  go('preparing');
}

async function write(keyboard: IHIDDevice, context: FirmwareUpgradeContext) {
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
  go('startingTransfer');
  await alive(hidMechStartUpgrade(keyboard));
  go('writingData');
  await alive(hidMechTransferUpgradeData(image, keyboard));
  go('finalizing');
  await alive(hidMechDfuComplete(keyboard));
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
    await write(mainDevice, context);
    await whileAlive(context)(hidMechEndDfu(mainDevice));
    const end = await whileAlive(context)(waitForDeviceReboot(vendorId, productId, isAlive));
    complete(context, end === 'rebooted' ? 'toast.firmwareUpgradeComplete' : 'toast.firmwareWrittenWaitReboot');
    resetUpgradeUi();
  },
};
