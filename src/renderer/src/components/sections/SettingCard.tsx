import type { ReactNode } from 'react';
import { cn, Panel } from '@/components/ui';
import './settingCard.css';

interface SettingCardProps {
  /** Element id of the title, which names the section. */
  titleId: string;
  title: string;
  /** Stands at the right of the title. */
  action?: ReactNode;
  className?: string;
  children?: ReactNode;
}

/** One section of a `SectionedPage`. Each `Setting` in it is a row. */
export const SettingCard = ({ titleId, title, action, className, children }: SettingCardProps) => (
  <Panel className={cn('setting-card', className)}>
    <section aria-labelledby={titleId}>
      <header>
        <h2 id={titleId}>{title}</h2>
        {action}
      </header>
      {children}
    </section>
  </Panel>
);
