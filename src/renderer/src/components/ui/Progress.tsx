import type { CSSProperties, ReactNode } from 'react';
import { cn } from './cn';

interface ProgressProps {
  /** 0 to 100. */
  percent: number;
  /** Accessible name. */
  name: string;
  className?: string;
}

export const Progress = ({ percent, name, className }: ProgressProps) => (
  <div
    role="progressbar"
    aria-label={name}
    aria-valuenow={Math.round(percent)}
    className={cn('ui-progress', className)}
    style={{ '--done': `${percent}%` } as CSSProperties}
  >
    <i />
  </div>
);

interface LongWorkProps {
  title: string;
  /** What not to do meanwhile. */
  about: ReactNode;
  percent: number;
  stages: readonly string[];
  /** Index of the stage that runs. */
  stage: number;
  className?: string;
}

/** Work that takes a while and must not be disturbed. */
export const LongWork = ({ title, about, percent, stages, stage, className }: LongWorkProps) => (
  <section className={cn('ui-long-work', className)}>
    <h2>{title}</h2>
    <span className="figure">{Math.round(percent)}%</span>
    <p>{about}</p>
    <Progress percent={percent} name={title} />
    <ol>
      {stages.map((name, index) => (
        <li key={name} aria-current={index === stage ? 'step' : undefined}>
          {name}
        </li>
      ))}
    </ol>
  </section>
);
