/*
 * Lays out one step of an upgrade: the phases, the current step with its icon and text, and the
 * progress. It is purely driven by its props, and the step text is a polite live region, so
 * changes are read out.
 */
import type { LucideIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import { cn, Progress } from '@/components/ui';
import { PhaseIndicator } from './PhaseIndicator';
import './transferPanel.css';

interface FirmwareTransferPanelProps {
  /** In percent. */
  progressValue: number;
  title: string;
  /**
   * Ends up inside a `p`, so it has to be inline content; the overlay passes a `span`.
   */
  description: ReactNode;
  icon: LucideIcon;
  spin: boolean;
  phaseIndex: number;
  done: boolean;
  footer?: ReactNode;
}

/** Where an upgrade stands. */
export function FirmwareTransferPanel(props: FirmwareTransferPanelProps) {
  const { progressValue, title, description, icon: Icon, spin, phaseIndex, done, footer } = props;
  return (
    <section className={cn('firmware-transfer', done && 'is-done')}>
      <PhaseIndicator phaseIndex={phaseIndex} done={done} />
      <div className="now" aria-live="polite">
        <span className="step">
          <Icon className={spin ? 'ui-spinner' : undefined} aria-hidden />
        </span>
        <h2>{title}</h2>
        <p>{description}</p>
      </div>
      <div className="far">
        <Progress percent={progressValue} name={title} />
        <b>{progressValue}%</b>
      </div>
      {footer}
    </section>
  );
}
