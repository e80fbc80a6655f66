import { useTranslation } from 'react-i18next';
import { useConnectedBootloader } from '@/components/firmware';
import { Button } from '@/components/ui';
import { useDeviceInfoStore } from '@/store/activeDevice';
import { useKeyboardDriverSyncStore } from '@/store/device';
import { readInBackground } from '@/store/session';
import './incompleteNotice.css';

/**
 * Over the device pages when the keyboard left a question unanswered: what they show may lack a part. One that answers
 * none may be a mechanical one whose upgrade was cut short: its cable saves it. One in its bootloader has a notice of its
 * own.
 */
export function IncompleteNotice() {
  const { t } = useTranslation();
  const isIncomplete = useKeyboardDriverSyncStore((state) => state.initialSyncDone && state.isIncomplete);
  const isInBootloader = useConnectedBootloader();
  const isSilent = useDeviceInfoStore((state) => !state.deviceInfoData._productId);
  if (!isIncomplete || isInBootloader) return null;
  return (
    <div className="incomplete-notice" role="alert">
      {t('toast.cannotReadDeviceInfo')}
      {isSilent && <span className="ui-help">{t('keyboardDriver.setting.firmware.infoTexts.replug')}</span>}
      <Button size="sm" onClick={readInBackground}>{t('common.retry')}</Button>
    </div>
  );
}
