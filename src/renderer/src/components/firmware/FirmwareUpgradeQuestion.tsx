/*
 * Puts a confirm dialog between an offer of firmware and `requestStartUpgrade`. It opens when
 * `isAsking` is set in the firmware session, and it names the active keyboard so that the user can
 * see which one is meant.
 */
import { useTranslation } from 'react-i18next';
import { getPreviewDeviceLabel, useAuthorizedDevicesContext } from '@/components/devices';
import { ConfirmDialog } from '@/components/ui';
import { useActiveDeviceStore } from '@/store/activeDevice';
import { useFirmwareUpgradeSession } from '@/store/firmware';

/** Whatever offers new firmware asks this first: an upgrade resets the keyboard, which may have been opened by itself. */
export function FirmwareUpgradeQuestion() {
  const { t } = useTranslation();
  const { isAsking, setAsking, requestStartUpgrade } = useFirmwareUpgradeSession();
  const { devices } = useAuthorizedDevicesContext();
  // The index is the position in `devices`, from which the label counts equal names: for K, K, L,
  // K and index 3 it reads 'K (#3)'.
  const { activeDeviceInfo: keyboard, activeDeviceIndex } = useActiveDeviceStore();
  return (
    <ConfirmDialog
      danger
      open={isAsking}
      onOpenChange={setAsking}
      title={t('keyboardDriver.setting.firmware.preflightDialog.title')}
      about={t('keyboardDriver.setting.firmware.preflightDialog.description')}
      cancel={t('keyboardDriver.setting.firmware.preflightDialog.cancel')}
      act={t('keyboardDriver.setting.firmware.preflightDialog.confirm')}
      onAct={requestStartUpgrade}
    >
      {keyboard && <p>{getPreviewDeviceLabel(keyboard, Number(activeDeviceIndex), devices)}</p>}
    </ConfirmDialog>
  );
}
