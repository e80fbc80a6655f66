import {
  buildConfirmFirmwarePayload,
  checkImageAddress,
  crc32Firmware,
  fetchFirmware,
  hidConfirmFirmwareInfo,
  hidEndUpgrade,
  hidPollBootLoaderReady,
  hidStartUpgrade,
  hidToBootLoader,
  hidTransferUpgradeData,
  hidUpgradeComplete,
} from '@/apis/firmware';
import { deviceManager, type IHIDDevice } from '@/apis/hid';
import type { TextKey } from '@/locales';
import { appToast } from '@/locales/appToast';
import { pause } from '@shared/promises';
import { type BootloaderConnection, GONE, isDeviceInBootloader, shouldSkipToBootloader } from './bootloaders';
import {
  Abandoned,
  complete,
  cutShort,
  ensureImageIsFor,
  type FirmwareUpgradeContext,
  type FirmwareUpgradeRunner,
  whileAlive,
} from './procedure';
import { rebootWait, waitForDeviceReboot } from './reboot';
import { useFirmwareUpgradeSession } from './upgradeSession';

/** From the keyboard's leave until its bootloader has appeared on the bus, in ms. */
export const bootloaderStart = { ms: 3000 };

/** Sends the running keyboard into its bootloader. One that is there already only gets the time. */
async function enterBootloader(context: FirmwareUpgradeContext) {
  const { state: { mainDevice }, actions: { go } } = context;
  const alive = whileAlive(context);
  if (mainDevice && !(await alive(shouldSkipToBootloader(mainDevice)))) {
    ensureImageIsFor(mainDevice, context);
    go('toBootLoader');
    await alive(hidToBootLoader(mainDevice));
  }
  go('preparing');
  useFirmwareUpgradeSession.getState().setFirmwareUploading(true);
  go('waitingStabilize');
  if (mainDevice) await alive(pause(bootloaderStart.ms));
}

/** The one that the user picks; nothing when there is none. */
async function pickBootloader(context: FirmwareUpgradeContext): Promise<BootloaderConnection | undefined> {
  const { state: { vendorId, productId }, actions } = context;
  const found = await whileAlive(context)(actions.refreshBootloaderList(vendorId, productId));
  if (found.length === 0) return undefined;
  actions.setBootCandidates(found);
  actions.setSelectedKey(found[0].key);
  actions.go('selectBootLoader');
  const picked = await actions.waitForBootloaderPick();
  if (picked === 'abort') throw new Abandoned();
  return picked;
}

async function write(bootloader: IHIDDevice, context: FirmwareUpgradeContext) {
  const { state: { firmwareUrl }, actions: { go } } = context;
  const alive = whileAlive(context);
  go('fetchingFirmware');
  const image = await alive(fetchFirmware(firmwareUrl));
  const payload = buildConfirmFirmwarePayload(image.length, crc32Firmware(image));
  go('confirmingFirmware');
  ensureImageIsFor(bootloader, context);
  if (!isDeviceInBootloader(bootloader)) throw new Error(GONE);
  await alive(hidConfirmFirmwareInfo(payload, bootloader)).catch(cutShort);
  await transfer(image, bootloader, context).catch(cutShort);
}

async function transfer(image: Uint8Array, bootloader: IHIDDevice, context: FirmwareUpgradeContext) {
  const alive = whileAlive(context);
  const { go } = context.actions;
  go('startingTransfer');
  await alive(hidStartUpgrade(bootloader));
  go('writingData');
  await alive(hidTransferUpgradeData(image, bootloader));
  go('finalizing');
  await alive(hidUpgradeComplete(bootloader));
  await alive(hidEndUpgrade(bootloader));
}

/** Gives the reason when the keyboard could not even be asked to take the image. */
async function upgrade(context: FirmwareUpgradeContext): Promise<TextKey | undefined> {
  checkImageAddress(context.state.firmwareUrl);
  await enterBootloader(context);
  const bootloader = await pickBootloader(context);
  if (!bootloader) return 'toast.bootloaderRefreshHint';
  try {
    return await deviceManager.runAlone(bootloader.id, async () => {
      context.actions.go('pollingReady');
      const isReady = await whileAlive(context)(hidPollBootLoaderReady(bootloader.hid)).catch(cutShort);
      if (!isReady) return 'toast.bootloaderStatusNotFound';
      await write(bootloader.hid, context);
      return undefined;
    });
  } finally {
    await deviceManager.disconnectDevice(bootloader.id).catch(() => {});
  }
}

/** The keyboard restarts as its bootloader, takes the image there, and restarts again. */
export const firmwareUpgradeRunner8k: FirmwareUpgradeRunner = {
  mode: '8k',
  async run(context) {
    const trouble = await upgrade(context);
    if (trouble) {
      appToast.error(trouble);
    } else {
      // Behind the overlay there is no keyboard until it has restarted.
      const { state: { vendorId, productId }, meta: { isAlive } } = context;
      await whileAlive(context)(waitForDeviceReboot(vendorId, productId, isAlive, rebootWait.short));
      complete(context, 'toast.firmwareUpgradeComplete');
    }
    useFirmwareUpgradeSession.getState().resetUpgradeUi();
  },
};
