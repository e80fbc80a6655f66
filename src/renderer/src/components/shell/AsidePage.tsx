import { ArrowLeft } from 'lucide-react';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { cn, IconButton, InLanguage } from '@/components/ui';
import { useGoBack } from './useGoBack';
import './asidePage.css';

interface AsidePageProps {
  title: string;
  /** In place of the arrow that leads back. */
  backIcon?: ReactNode;
  /** At the right end of the bar. */
  actions?: ReactNode;
  /** Of pages that speak one language whatever the program's. */
  lang?: string;
  className?: string;
  children: ReactNode;
}

/** A page that stands beside the work: settings, the account. */
export function AsidePage({ title, backIcon = <ArrowLeft />, actions, lang, className, children }: AsidePageProps) {
  const { t } = useTranslation();
  const goBack = useGoBack();
  return (
    <InLanguage lang={lang}>
      <main className={cn('aside-page', className)}>
        <header>
          <IconButton look="ghost" name={t('common.back')} onClick={goBack}>{backIcon}</IconButton>
          <h1>{title}</h1>
          {actions}
        </header>
        {children}
      </main>
    </InLanguage>
  );
}
