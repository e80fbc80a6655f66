/*
 * Offers a button that opens a list of newer releases and loads it through `useFirmwareHistory`.
 * Further pages come on demand, and an empty result is told apart from a failed one.
 */
import { History } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Button, Dialog } from '@/components/ui';
import { formatHistoryDate } from './formatHistoryDate';
import { useFirmwareHistory } from './useFirmwareHistory';

/** The releases that are newer than what the keyboard runs. */
export function FirmwareHistoryDialog() {
  const { t, i18n: { language } } = useTranslation();
  const [isOpen, setOpen] = useState(false);
  const { list, hasMore, isLoading, isKnown, start, loadMore } = useFirmwareHistory();
  // Holds only when nothing is listed, loading or left to load. `isKnown` then splits the case:
  // with an answer the firmware is the latest, without one a failure is shown with a button to
  // retry.
  const isEmpty = list.length === 0 && !isLoading && !hasMore;
  const title = t('keyboardDriver.setting.firmware.historyTitle');
  // Each opening starts over from the first page, so the list follows the version that the
  // keyboard runs now.
  const open = () => {
    setOpen(true);
    start();
  };
  return (
    <>
      <Button look="ghost" size="sm" onClick={open}>
        <History size={14} />
        {title}
      </Button>
      <Dialog open={isOpen} onOpenChange={setOpen} close={t('common.close')} title={title} className="firmware-history">
        <ul aria-busy={isLoading}>
          {list.map(({ version, created_at, explain }) => (
            <li key={`${version} ${created_at}`}>
              <h3>V{version}</h3>
              <time>{formatHistoryDate(created_at, language)}</time>
              <p>{explain}</p>
            </li>
          ))}
        </ul>
        {isEmpty && (
          <p>{t(isKnown ? 'keyboardDriver.setting.firmware.infoTexts.latest' : 'toast.firmwareHistoryFailed')}</p>
        )}
        {isEmpty && !isKnown && <Button onClick={start}>{t('common.retry')}</Button>}
        {hasMore && (
          <Button busy={isLoading} onClick={loadMore}>
            {t(isLoading ? 'common.loading' : 'keyboardDriver.setting.firmware.historyLoadMore')}
          </Button>
        )}
      </Dialog>
    </>
  );
}
