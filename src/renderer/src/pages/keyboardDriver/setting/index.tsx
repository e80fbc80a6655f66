/*
 * Puts the settings page together from sections and refreshes what identifies the keyboard. The
 * product and the bootloader state decide which sections there are and what the first is called;
 * SectionedPage receives the finished list. Alongside, useFreshIdentity asks for the onboard index
 * and, if needed, the serial number; the results reach the cards through the stores rather than
 * through props.
 */
import { Cpu, HardDrive, Layers, RotateCcw } from 'lucide-react';
import { useEffect } from 'react';
import { useTranslation } from 'react-i18next';
import { FirmwareUpgradeCard, useConnectedBootloader } from '@/components/firmware';
import { SectionedPage } from '@/components/sections';
import { isFirmwareUpgradeSupportedProduct } from '@/lib/firmwareUpgrade';
import { useActiveDeviceStore, useDeviceInfoStore } from '@/store/activeDevice';
import { useKeyboardDriverSyncStore, useOnBoardStore } from '@/store/device';
import { isOnboardSupported } from '@/store/profiles';
import { OnboardConfigCard } from './OnboardConfigCard';
import { RestoreFactorySettingsCard } from './RestoreFactorySettingsCard';

/**
 * These readings only refresh what is shown, so a failure is logged without a message to the user.
 */
const unimportant = (error: unknown) => console.warn('[Setting] 读取失败:', error);

/** The profile may have been changed on the keyboard itself; the serial number is read again only when it is missing. */
function useFreshIdentity() {
  const connectedDeviceId = useActiveDeviceStore((state) => state.connectedDeviceId);
  const isRead = useKeyboardDriverSyncStore((state) => state.initialSyncDone);
  // Runs once per mount. `void` keeps the promise from being returned, since React takes what an
  // effect returns for its cleanup function.
  useEffect(() => void useOnBoardStore.getState().getOnboardIndex().catch(unimportant), []);
  useEffect(() => {
    // Read without subscribing: the effect runs again for a new connection or a finished reading,
    // not when the serial number arrives.
    const { snCode, getSNCode } = useOnBoardStore.getState();
    // Waits for the first full reading, which may already have brought the number. After a failure
    // there is no new attempt until one of the two conditions changes or the page is opened again.
    if (connectedDeviceId && isRead && !snCode) getSNCode().catch(unimportant);
  }, [connectedDeviceId, isRead]);
}

/** Profiles, firmware, and the way back to the factory settings. */
export default function SettingPage() {
  const { t } = useTranslation();
  const productId = useDeviceInfoStore((state) => state.deviceInfoData._productId);
  const isInBootloader = useConnectedBootloader();
  useFreshIdentity();
  // The first section takes its label and icon from the same test by which OnboardConfigCard picks
  // its content, so the two agree. Firmware appears for products that support upgrades, and in the
  // bootloader whatever the product is.
  const sections = [
    {
      id: 'driver-setting-onboard',
      ...(isOnboardSupported(productId)
        ? { label: t('keyboardDriver.setting.nav.onboard'), icon: HardDrive }
        : { label: t('keyboardDriver.setting.profile.title'), icon: Layers }),
      card: <OnboardConfigCard titleId="driver-setting-onboard-title" />,
    },
    ...(isInBootloader || isFirmwareUpgradeSupportedProduct(productId)
      ? [{
        id: 'driver-setting-firmware',
        label: t('keyboardDriver.setting.nav.firmware'),
        icon: Cpu,
        card: <FirmwareUpgradeCard titleId="driver-setting-firmware-title" />,
      }]
      : []),
    {
      id: 'driver-setting-restore',
      label: t('keyboardDriver.setting.nav.factoryReset'),
      icon: RotateCcw,
      card: <RestoreFactorySettingsCard titleId="driver-setting-restore-title" />,
    },
  ];
  return (
    <SectionedPage name={t('keyboardDriver.setting.nav.ariaLabel')} paneId="driver-settings-main" sections={sections} />
  );
}
