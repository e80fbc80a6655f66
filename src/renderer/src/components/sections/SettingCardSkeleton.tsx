import { useTranslation } from 'react-i18next';
import { Panel, Skeleton } from '@/components/ui';

/** Stands where a card will be, as soon as the keyboard has told what it is set to. */
export function SettingCardSkeleton() {
  const { t } = useTranslation();
  return (
    <Panel className="setting-card">
      <div role="status" className="loading">
        <Skeleton className="title" />
        <Skeleton className="line" />
        <div>
          <Skeleton />
          <Skeleton />
          <Skeleton />
        </div>
        <Skeleton className="wide" />
        <p className="ui-help">{t('keyboardDriver.performance.nav.loading')}</p>
      </div>
    </Panel>
  );
}
