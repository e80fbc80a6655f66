import { useTranslation } from 'react-i18next';
import { ConfirmDialog } from '@/components/ui';
import { useFirmwareUpgradeSession } from '@/store/firmware';

/** Whatever offers new firmware asks this first: an upgrade resets the keyboard. */
export function FirmwareUpgradeQuestion() {
  const { t } = useTranslation();
  const { isAsking, setAsking, requestStartUpgrade } = useFirmwareUpgradeSession();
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
    />
  );
}
