import { fetchDeviceUpgradeInfo } from '@/apis/firmware';
import { deviceManager, type IHIDDevice } from '@/apis/hid';
import { getZentioBaseUrl } from '@/apis/service/addresses';
import { isDonglePid } from '@/data/deviceConfig';
import { getFirmwareUpgradeMode, isFirmwareUpgradeSupportedProduct } from '@/lib/firmwareUpgrade';
import { isVersionGreater } from '@/lib/isVersionGreater';
import { getActiveDevice, useActiveDeviceStore, useDeviceInfoStore } from '@/store/activeDevice';
import { detectAnyBootloaderDevice, isDeviceInBootloader, isListedAsKeyboard } from './bootloaders';
import { isUpgradeRunning, noOffer, useFirmwareUpgradeSession as session } from './upgradeSession';

const NEWEST = '0';
/** Its service knows no newer version than this one by number. */
const SPECIAL_PID = 12753;
const SPECIAL_VERSION = '9.00';

const ask = async (productId: number, version: string) => {
  const { url, version: newVersion, explain } = await fetchDeviceUpgradeInfo({
    pid: String(productId),
    version,
    type: 1,
  });
  return { firmwareUrl: url, firmwareProductId: productId, newVersion, explainText: explain };
};

/** Of a keyboard that has gone nothing may stay, unless it went for its upgrade. */
function forgetLastKeyboard() {
  const { showUploadOverlay, firmwareUploading, firmwareUrl, upgradeTargetMeta, resetUpgradeUi, cancelPreflight } =
    session.getState();
  // An overlay without an image would begin with the next keyboard's, unasked.
  if (showUploadOverlay && !firmwareUrl && !firmwareUploading) resetUpgradeUi();
  cancelPreflight();
  if (isUpgradeRunning() || upgradeTargetMeta) return;
  session.setState({ ...noOffer, newVersion: '', explainText: '', firmwareVersion: '' });
}

async function versionToSend(device: IHIDDevice, productId: number): Promise<string> {
  await session.getState().refreshFirmwareVersion();
  const { firmwareVersion } = session.getState();
  if (isDeviceInBootloader(device)) return NEWEST;
  if (productId === SPECIAL_PID && isVersionGreater(firmwareVersion, SPECIAL_VERSION)) return NEWEST;
  return firmwareVersion || (getFirmwareUpgradeMode(productId) === 'mechanical' ? NEWEST : '');
}

let checks = 0;

/** Asks whether there is firmware for the keyboard that is connected now. Failures are nobody's business. */
export async function checkForFirmware(connectedDeviceId: string | null): Promise<void> {
  const check = ++checks;
  forgetLastKeyboard();
  const device = connectedDeviceId ? deviceManager.getDevice(connectedDeviceId) : undefined;
  const productId = device?.getDeviceInfo()?.productId;
  if (!device || !productId) return;
  const isOver = () => check !== checks || isUpgradeRunning();
  try {
    const offer =
      await (isDonglePid(productId) ? offerBehindReceiver(device, isOver) : offerFor(device, productId, isOver));
    if (offer?.firmwareUrl && !isOver()) session.setState(offer);
  } catch (error) {
    console.warn('[Firmware] no offer:', error);
  }
}

/** The receiver would answer for itself when asked for its version, so the newest one is asked for. */
async function offerBehindReceiver(receiver: IHIDDevice, isOver: () => boolean) {
  if (!getZentioBaseUrl()) return undefined;
  const { _productId: productId = 0 } = (await useDeviceInfoStore.getState().getDeviceInfoData(receiver)) ?? {};
  if (isOver() || !isFirmwareUpgradeSupportedProduct(productId)) return undefined;
  return { ...(await ask(productId, NEWEST)), upgradeRealProductId: productId, upgradeRequiresWired: true };
}

async function offerFor(device: IHIDDevice, productId: number, isOver: () => boolean) {
  if (isOver() || !isFirmwareUpgradeSupportedProduct(productId)) return undefined;
  const version = await versionToSend(device, productId);
  return version && getZentioBaseUrl() && !isOver() ? ask(productId, version) : undefined;
}

/** A keyboard in use is not disturbed, unless the user has just seen the upgrade of another one fail. */
function isBusy() {
  const { connectedDeviceId } = useActiveDeviceStore.getState();
  const isAnother = session.getState().isUnfinished && !isDeviceInBootloader(getActiveDevice());
  return isUpgradeRunning() || (connectedDeviceId !== null && !isAnother);
}

/** Goes on with an upgrade that did not come to its end: at the start, or when its keyboard is plugged in again. */
export async function resumeInBootloader({ isPluggedIn = false } = {}): Promise<void> {
  if (isBusy() || !getZentioBaseUrl()) return;
  const target = await detectAnyBootloaderDevice();
  if (!target || !isFirmwareUpgradeSupportedProduct(target.productId) || isBusy()) return;
  try {
    if (isPluggedIn && await isListedAsKeyboard(target)) return;
    const offer = await ask(target.productId, NEWEST);
    if (offer.firmwareUrl && !isBusy())
      session.setState({ ...offer, upgradeTargetMeta: target, showUploadOverlay: true });
  } catch (error) {
    console.warn('[Firmware] an upgrade waits to be continued:', error);
  }
}
