import { fetchDeviceUpgradeInfo } from '@/apis/firmware';
import { deviceManager, type IHIDDevice } from '@/apis/hid';
import { getZentioBaseUrl } from '@/apis/service/addresses';
import { isDonglePid } from '@/data/deviceConfig';
import { getFirmwareUpgradeMode, isFirmwareUpgradeSupportedProduct } from '@/lib/firmwareUpgrade';
import { isVersionGreater } from '@/lib/isVersionGreater';
import { translate } from '@/locales';
import { appToast } from '@/locales/appToast';
import { useActiveDeviceStore, useDeviceInfoStore } from '@/store/activeDevice';
import { pause } from '@shared/promises';
import {
  detectAnyBootloaderDevice,
  isDeviceInBootloader,
  isListedAsKeyboard,
  listBootloaderCandidates,
} from './bootloaders';
import { isUpgradeRunning, noOffer, type UpgradeTarget, useFirmwareUpgradeSession as session } from './upgradeSession';
import { keepVersion, versionOnCable } from './versionOnCable';

const NEWEST = '0';
/** Its service knows no newer version than this one by number. */
const SPECIAL_PID = 12753;
const SPECIAL_VERSION = '9.00';

/** From a question that nobody answered to the next one, in ms. */
export const nextQuestion = { ms: 60_000 };

async function ask(productId: number, version: string) {
  const { url, version: newVersion, explain } = await fetchDeviceUpgradeInfo({
    pid: String(productId),
    version,
    type: 1,
  });
  return { firmwareUrl: url, firmwareProductId: productId, newVersion, explainText: explain };
}

/**
 * Once more where nobody answers: a program that starts with the computer may come before the network. For a keyboard that
 * waits for its firmware it asks on.
 */
async function askAgain(productId: number, version: string, isOver: () => boolean, isWaiting = false) {
  for (let question = 1; !isOver(); question++) {
    try {
      return await ask(productId, version);
    } catch (error) {
      if (question > 1 && !isWaiting) throw error;
      console.warn('[Firmware] no answer yet:', error);
      await pause(nextQuestion.ms);
    }
  }
  return undefined;
}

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

/** Asks whether there is firmware for the keyboard that is connected now. Never fails. */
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
    if (offer && !isOver()) session.setState({ ...offer, isAnswered: true });
  } catch (error) {
    console.warn('[Firmware] no offer:', error);
  }
}

/** The receiver would answer for itself when asked for its version, so the newest one is asked for. */
async function offerBehindReceiver(receiver: IHIDDevice, isOver: () => boolean) {
  if (!getZentioBaseUrl()) return undefined;
  const { _productId: productId = 0 } = (await useDeviceInfoStore.getState().getDeviceInfoData(receiver)) ?? {};
  if (isOver() || !isFirmwareUpgradeSupportedProduct(productId)) return undefined;
  const offer = await askAgain(productId, NEWEST, isOver);
  if (!offer?.firmwareUrl) return offer;
  // It may have got newer firmware elsewhere since: only the newest is surely still there.
  const firmwareVersion = await versionOnCable(productId);
  if (firmwareVersion && !isVersionGreater(offer.newVersion, firmwareVersion)) return { firmwareVersion };
  return { ...offer, upgradeRealProductId: productId, upgradeRequiresWired: true };
}

async function offerFor(device: IHIDDevice, productId: number, isOver: () => boolean) {
  if (isOver() || !isFirmwareUpgradeSupportedProduct(productId)) return undefined;
  const version = await versionToSend(device, productId);
  void keepVersion(productId, session.getState().firmwareVersion, isOver);
  return version && getZentioBaseUrl()
    ? askAgain(productId, version, isOver, isDeviceInBootloader(device))
    : undefined;
}

const TOAST_ID = 'firmware-unfinished';

/** Nothing else tells why this keyboard is dead. It goes by itself when nobody renews it. */
const tellThatItWaits = () =>
  appToast.warning('toast.incompleteFirmwareUpgrade', undefined, {
    id: TOAST_ID,
    duration: 1.5 * nextQuestion.ms,
    description: translate('keyboardDriver.setting.firmware.infoTexts.bootloaderWaiting'),
    cancel: { label: translate('common.close'), onClick: () => {} },
  });

/** From each look for a bootloader to the next one, in ms: a system may have to find its driver first. */
export const laterLooks = { ms: [1000, 2000, 4000, 8000] };

async function seekBootloader(isOver: () => boolean): Promise<UpgradeTarget | undefined> {
  for (const ms of [0, ...laterLooks.ms]) {
    await pause(ms);
    if (isOver()) return undefined;
    const found = await detectAnyBootloaderDevice();
    if (found) return found;
  }
  return undefined;
}

let resumes = 0;

/**
 * Goes on with an upgrade that did not come to its end: at the start, or when its keyboard is plugged in again. Where
 * there is no image yet it tries again, as long as that keyboard is there. Beside a keyboard in use it begins only where
 * the user awaits it.
 */
export async function resumeInBootloader({ isAwaited = false } = {}): Promise<void> {
  const resume = ++resumes;
  const isInUse = () => useActiveDeviceStore.getState().connectedDeviceId !== null;
  const target = await seekBootloader(() => resume !== resumes || isUpgradeRunning() || (!isAwaited && isInUse()));
  // One that was plugged in during the last look has begun a search of its own.
  if (!target || resume !== resumes || !isFirmwareUpgradeSupportedProduct(target.productId)) return;
  try {
    if (isAwaited && await isListedAsKeyboard(target)) return;
    const offer = await ask(target.productId, NEWEST);
    // Before the answer it may have gone, or got its firmware.
    const { length: left } = await listBootloaderCandidates(target.vendorId, target.productId);
    if (isUpgradeRunning() || left === 0) return;
    if (offer.firmwareUrl) {
      appToast.dismiss(TOAST_ID);
      return session.setState({ ...offer, upgradeTargetMeta: target, showUploadOverlay: true });
    }
  } catch (error) {
    console.warn('[Firmware] an upgrade waits to be continued:', error);
  }
  if (isUpgradeRunning() || resume !== resumes) return;
  tellThatItWaits();
  await pause(nextQuestion.ms);
  if (resume === resumes) await resumeInBootloader({ isAwaited: true });
}

/**
 * After an upgrade: another keyboard of the model may still be in its bootloader, and the user may have meant that one. The
 * one that was `upgraded` is not offered again while it restarts: the others go on when it is back.
 */
export async function resumeNext({ vendorId, productId }: UpgradeTarget, upgraded: string): Promise<void> {
  const left = await listBootloaderCandidates(vendorId, productId).catch(() => []);
  if (left.length === 0 || left.some(({ key }) => key === `path:${upgraded}`)) return;
  await resumeInBootloader({ isAwaited: true });
}
