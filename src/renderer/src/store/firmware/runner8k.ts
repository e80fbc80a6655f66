import {
  buildConfirmFirmwarePayload,
  crc32Firmware,
  hidConfirmFirmwareInfo,
  hidEndUpgrade,
  hidPollBootLoaderReady,
  hidStartUpgrade,
  hidToBootLoader,
  hidTransferUpgradeData,
  hidUpgradeComplete,
} from '@/apis/firmware';
import { deviceManager, type IHIDDevice } from '@/apis/hid';
import { Refusal } from '@/store/edits';
import { pause } from '@shared/promises';
import { type BootloaderConnection, gone, isDeviceInBootloader, shouldSkipToBootloader } from './bootloaders';
import { resumeNext } from './offers';
import {
  Abandoned,
  complete,
  ensureImageIsFor,
  type FirmwareUpgradeContext,
  type FirmwareUpgradeRunner,
  whileAlive,
} from './procedure';
import { rebootWait, waitForDeviceReboot } from './reboot';
import { useFirmwareUpgradeSession } from './upgradeSession';

/**
 * From the keyboard's leave until its bootloader has appeared on the bus, in ms, and how long it is looked for then: a
 * system that meets one for the first time has to find its driver.
 */
export const bootloaderStart = { ms: 3000, limit: 12_000, glance: 500 };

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

/** The one that the user picks. */
async function pickBootloader(context: FirmwareUpgradeContext): Promise<BootloaderConnection> {
  const { state: { vendorId, productId }, actions } = context;
  const list = () => whileAlive(context)(actions.refreshBootloaderList(vendorId, productId));
  const end = performance.now() + bootloaderStart.limit;
  let found = await list();
  while (found.length === 0 && performance.now() < end) {
    await pause(bootloaderStart.glance);
    found = await list();
  }
  if (found.length === 0) throw new Refusal('toast.bootloaderRefreshHint');
  actions.setBootCandidates(found);
  actions.setSelectedKey(found[0].key);
  actions.go('selectBootLoader');
  const picked = await actions.waitForBootloaderPick();
  if (picked === 'abort') throw new Abandoned();
  return picked;
}

async function write(bootloader: IHIDDevice, context: FirmwareUpgradeContext) {
  const { state: { image }, actions: { go } } = context;
  const alive = whileAlive(context);
  const payload = buildConfirmFirmwarePayload(image.length, crc32Firmware(image));
  go('confirmingFirmware');
  ensureImageIsFor(bootloader, context);
  if (!isDeviceInBootloader(bootloader)) throw gone();
  await alive(hidConfirmFirmwareInfo(payload, bootloader));
  go('startingTransfer');
  await alive(hidStartUpgrade(bootloader));
  go('writingData');
  await alive(hidTransferUpgradeData(image, bootloader));
  go('finalizing');
  await alive(hidUpgradeComplete(bootloader));
  await alive(hidEndUpgrade(bootloader));
}

/** Gives the id of the bootloader that took the image, and the restart that follows. */
async function upgrade(context: FirmwareUpgradeContext) {
  const { state: { vendorId, productId }, meta: { isAlive } } = context;
  await enterBootloader(context);
  const bootloader = await pickBootloader(context);
  try {
    await deviceManager.runAlone(bootloader.id, async () => {
      context.actions.go('pollingReady');
      const isReady = await whileAlive(context)(hidPollBootLoaderReady(bootloader.hid));
      if (!isReady) throw new Refusal('toast.bootloaderStatusNotFound');
      await write(bootloader.hid, context);
    });
    // From here on: to close the bootloader may take longer than the restart.
    return { id: bootloader.id, restart: waitForDeviceReboot(vendorId, productId, isAlive, rebootWait.short) };
  } finally {
    await deviceManager.disconnectDevice(bootloader.id).catch(() => {});
  }
}

/** The keyboard restarts as its bootloader, takes the image there, and restarts again. */
export const firmwareUpgradeRunner8k: FirmwareUpgradeRunner = {
  mode: '8k',
  async run(context) {
    const { id, restart } = await upgrade(context);
    complete(context, await whileAlive(context)(restart) === 'rebooted');
    void resumeNext(context.state, id);
  },
};
