/*
 * Shows the firmware version from the device information in a settings card.
 */
import { useTranslation } from 'react-i18next';
import { SettingCard } from '@/components/sections';
import { useDeviceInfoStore } from '@/store/activeDevice';

/** Which firmware the keyboard has. */
export function FirmwareUpgradeCard({ titleId }: { titleId: string }) {
  const { t } = useTranslation();
  // An empty or missing version is shown as "V—", so the line keeps its form until one is known.
  const version = useDeviceInfoStore((state) => state.deviceInfoData.version);
  return (
    <SettingCard titleId={titleId} title={t('keyboardDriver.setting.firmware.title')} className="is-tall">
      <p>{t('keyboardDriver.setting.firmware.currentVersion')} <b>V{version || '—'}</b></p>
    </SettingCard>
  );
}
