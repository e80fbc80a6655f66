/*
 * Turns the firmware session into toasts and renders nothing itself. One effect removes old toasts
 * and asks for firmware when the connected device changes or an upgrade starts or ends. The last
 * effect then reads the session and shows at most one toast: a wired connection is needed, an
 * upgrade is unfinished, or a newer version exists.
 */
import { useEffect, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { deviceManager } from '@/apis/hid';
import { isFirmwareUpgradeSupportedProduct } from '@/lib/firmwareUpgrade';
import { isVersionGreater } from '@/lib/isVersionGreater';
import { appToast } from '@/locales/appToast';
import { useActiveDeviceStore } from '@/store/activeDevice';
import { checkForFirmware, isDeviceInBootloader, isUpgradeRunning, useFirmwareUpgradeSession } from '@/store/firmware';

const TOAST_ID_RESUME = 'firmware-resume';
const TOAST_ID_NEW = 'firmware-new';
const TOAST_ID_DONGLE = 'firmware-dongle-wired';
const TOASTS = [TOAST_ID_RESUME, TOAST_ID_NEW, TOAST_ID_DONGLE];
const SHOWN_FOR = 15_000;

/** Asks for firmware whenever another keyboard is connected, and tells once of each that there is. */
export function FirmwareUpgradeNotifier() {
  const { t, i18n: { language } } = useTranslation();
  const connectedDeviceId = useActiveDeviceStore((state) => state.connectedDeviceId);
  const { firmwareUrl, firmwareVersion, newVersion } = useFirmwareUpgradeSession();
  const isUpgrading = useFirmwareUpgradeSession(isUpgradeRunning);
  const announced = useRef(new Set<string>());

  // Effects run in the order they are written, so the set is empty before the last effect consults
  // it, and a keyboard that is connected again is announced again.
  useEffect(() => announced.current.clear(), [connectedDeviceId]);

  // An upgrade takes its offer with it. One that failed leaves a keyboard that still needs it.
  useEffect(() => {
    TOASTS.forEach(appToast.dismiss);
    void checkForFirmware(connectedDeviceId);
  }, [connectedDeviceId, isUpgrading]);

  useEffect(() => {
    const device = connectedDeviceId ? deviceManager.getDevice(connectedDeviceId) : undefined;
    const productId = device?.getDeviceInfo()?.productId;
    // Read from the store at this moment, because the `firmwareUrl` of the render may still belong
    // to the previous keyboard.
    const { firmwareUrl: offered, upgradeRequiresWired, setAsking, requestStartUpgrade } = useFirmwareUpgradeSession
      .getState();
    // The effect above has just forgotten what the last keyboard was offered.
    if (!offered || !productId || isUpgradeRunning()) return;

    // Answers and records in one step, so it has to be the last condition before a toast: calling
    // it uses up the announcement. The key holds toast, device and image, so a change of language
    // runs the effect again without repeating the toast.
    const isFirst = (id: string) => {
      const key = `${id} ${connectedDeviceId}:${firmwareUrl}`;
      return !announced.current.has(key) && !!announced.current.add(key);
    };
    const offer = (id: string, label: string, act: () => void) => ({
      classNames: { actionButton: 'primary' },
      action: {
        label,
        onClick: () => {
          act();
          appToast.dismiss(id);
        },
      },
    });

    if (upgradeRequiresWired) {
      if (isFirst(TOAST_ID_DONGLE))
        appToast.info(
          'toast.newFirmwareAvailable',
          { version: newVersion },
          {
            id: TOAST_ID_DONGLE,
            duration: SHOWN_FOR,
            description: t('keyboardDriver.setting.firmware.infoTexts.wirelessBlocked'),
          },
        );
    } else if (!isFirmwareUpgradeSupportedProduct(productId)) {
      return;
    } else if (isDeviceInBootloader(device)) {
      // No versions are compared here, and the toast has no time limit, since the keyboard is
      // still in its bootloader.
      if (isFirst(TOAST_ID_RESUME))
        appToast.warning('toast.incompleteFirmwareUpgrade', undefined, {
          id: TOAST_ID_RESUME,
          duration: Infinity,
          description: t('keyboardDriver.setting.firmware.infoTexts.bootloaderResume'),
          cancel: { label: t('common.close'), onClick: () => {} },
          ...offer(TOAST_ID_RESUME, t('keyboardDriver.setting.firmware.continueUpgrade'), requestStartUpgrade),
        });
    } else if (isVersionGreater(newVersion, firmwareVersion || '0') && isFirst(TOAST_ID_NEW)) {
      // A missing installed version counted as '0' in the comparison. The action only opens the
      // question, while the one for resuming calls `requestStartUpgrade` directly.
      appToast.info(
        'toast.newFirmwareAvailable',
        { version: newVersion },
        {
          id: TOAST_ID_NEW,
          duration: SHOWN_FOR,
          ...offer(TOAST_ID_NEW, t('keyboardDriver.setting.firmware.upgradeNow'), () => setAsking(true)),
        },
      );
    }
  }, [connectedDeviceId, firmwareUrl, firmwareVersion, newVersion, language, t]);

  return null;
}
