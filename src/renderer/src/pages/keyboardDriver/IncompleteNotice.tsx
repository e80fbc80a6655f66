import { useTranslation } from 'react-i18next';
import { useConnectedBootloader } from '@/components/firmware';
import { Button } from '@/components/ui';
import { useKeyboardDriverSyncStore } from '@/store/device';
import { readInBackground } from '@/store/session';
import './incompleteNotice.css';

/**
 * Over the device pages when the keyboard left a question unanswered: what they show may lack a part. One in its
 * bootloader answers none, and has a notice of its own.
 */
export function IncompleteNotice() {
  const { t } = useTranslation();
  const isIncomplete = useKeyboardDriverSyncStore((state) => state.initialSyncDone && state.isIncomplete);
  const isInBootloader = useConnectedBootloader();
  if (!isIncomplete || isInBootloader) return null;
  return (
    <div className="incomplete-notice" role="alert">
      {t('toast.cannotReadDeviceInfo')}
      <Button size="sm" onClick={readInBackground}>{t('common.retry')}</Button>
    </div>
  );
}
