import type { CSSProperties } from 'react';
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
