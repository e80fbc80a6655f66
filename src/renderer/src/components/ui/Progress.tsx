/*
 * Hands the styles the exact percent as `--done` and screen readers a rounded one: 33.4 gives
 * `33.4%` and 33.
 */
import type { CSSProperties } from 'react';

interface ProgressProps {
  /** 0 to 100. */
  percent: number;
  /** Accessible name. */
  name: string;
}

export const Progress = ({ percent, name }: ProgressProps) => (
  <div
    role="progressbar"
    aria-label={name}
    aria-valuenow={Math.round(percent)}
    className="ui-progress"
    style={{ '--done': `${percent}%` } as CSSProperties}
  >
    <i />
  </div>
);
