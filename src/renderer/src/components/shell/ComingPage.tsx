import { Blocks } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { EmptyState } from '@/components/ui';
import { type OfferedLanguage, type TextKey } from '@/locales';

/** Goes with the last page that is missing, so it has no place among the lasting texts. */
const notReady: Record<OfferedLanguage, string> = {
  'en-US': 'This page is still being built. Your keyboard keeps everything that is set on it.',
  'es-ES': 'Esta página todavía está en construcción. Tu teclado conserva todo lo que tiene configurado.',
};

/** Stands for a page that the program does not have yet. */
export function ComingPage({ title }: { title: TextKey }) {
  const { t, i18n } = useTranslation();
  return (
    <EmptyState
      className="h-full bg-stage"
      icon={<Blocks />}
      title={t(title)}
      about={notReady[i18n.language as OfferedLanguage]}
    />
  );
}
