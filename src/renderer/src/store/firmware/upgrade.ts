import { fetchFirmware } from '@/apis/firmware';
import { deviceManager, type IHIDDevice } from '@/apis/hid';
import { getFirmwareUpgradeMode } from '@/lib/firmwareUpgrade';
import { type TextKey, translate } from '@/locales';
import { useActiveDeviceStore } from '@/store/activeDevice';
import { finishEdits, Refusal } from '@/store/edits';
import { isDeviceInBootloader, ToldError } from './bootloaders';
import { Abandoned, type FirmwareUpgradeContext } from './procedure';
import { getFirmwareUpgradeRunner } from './runners';
import { type UpgradeTarget, useFirmwareUpgradeSession } from './upgradeSession';

interface Keyboard {
  target: UpgradeTarget;
  /** The open connection; none for a keyboard that was found in its bootloader. */
  main?: { id: string; device: IHIDDevice };
}

/** The keyboard that the offer is for, or why there is none. */
export function keyboardToUpgrade(): Keyboard | TextKey {
  const { upgradeTargetMeta: found } = useFirmwareUpgradeSession.getState();
  const id = useActiveDeviceStore.getState().connectedDeviceId;
  const device = id === null ? undefined : deviceManager.getDevice(id);
  // A keyboard that was connected meanwhile must not get what was offered for the one in its bootloader.
  if (found) return { target: found };
  if (!id || !device) return 'toast.deviceNotConnected';
  const info = device.getDeviceInfo();
  if (!info) return 'toast.cannotReadDeviceInfo';
  return { target: { vendorId: info.vendorId, productId: info.productId }, main: { id, device } };
}

/** Has the keyboard for itself: what was being changed or read ends first, and nothing new begins. */
const alone = (id: string, job: () => Promise<void>) => finishEdits(id, () => deviceManager.runAlone(id, job));

/** Runs the whole upgrade. */
export async function upgradeFirmware(
  { target, main }: Keyboard,
  actions: FirmwareUpgradeContext['actions'],
  isAlive: () => boolean,
): Promise<void> {
  const { firmwareUrl, firmwareProductId, setFirmwareUploading } = useFirmwareUpgradeSession.getState();
  const mode = getFirmwareUpgradeMode(target.productId);
  if (!mode) throw new Refusal('toast.firmwareUpgradeUnsupported');
  if (!main || isDeviceInBootloader(main.device)) setFirmwareUploading(true);
  // Any other keyboard goes on working when there is no image to be had.
  actions.go('fetchingFirmware');
  const image = await fetchFirmware(firmwareUrl).catch((cause) => {
    throw new ToldError(translate('toast.firmwareDownloadFailed'), { cause });
  });
  if (!isAlive()) return;
  if (main && deviceManager.getDevice(main.id) !== main.device) throw new Refusal('toast.deviceNotConnected');
  const state = { ...target, image, firmwareProductId, mainDevice: main?.device };
  const run = () => getFirmwareUpgradeRunner(mode).run({ state, actions, meta: { isAlive } });
  try {
    await (main ? alone(main.id, run) : run());
  } catch (error) {
    if (!(error instanceof Abandoned)) throw error;
  }
}
