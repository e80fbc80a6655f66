import { useTranslation } from 'react-i18next';
import { Spinner } from '@/components/ui';

/** Stands in the row of a profile while the keyboard takes it. */
export function Switching() {
  const { t } = useTranslation();
  return (
    <span className="hint">
      <Spinner size={14} />
      {t('keyboardDriver.setting.onboard.switching')}
    </span>
  );
}
