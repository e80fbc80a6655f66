import { useTranslation } from 'react-i18next';
import { localizeLabel } from '@/locales/catalogueLabels';

/** A label of the device catalogue in the user's language. */
export function LocalizedLabel({ text }: { text: string }) {
  const { t } = useTranslation();
  return localizeLabel(text, t);
}
