import type { LayoutRow } from '@/data/deviceConfig';
import './board.css';
import './keyboardLayoutSkeleton.css';
import './keyCap.css';

interface KeyboardLayoutSkeletonProps {
  layout: readonly LayoutRow[];
  width: string;
  height: string;
  /** The accessible name. */
  label: string;
  /** Says over the board what is going on. */
  hint?: string;
}

/** Stands for a keyboard while it is read: its caps without legends. */
export const KeyboardLayoutSkeleton = ({ layout, width, height, label, hint }: KeyboardLayoutSkeletonProps) => (
  <div className="keyboard-skeleton" role="region" aria-busy aria-label={label} style={{ width, height }}>
    <div className="keyboard-case" />
    {layout.flat().map(({ left, top, width, height }, at) => (
      <span key={at} className="aurora-key is-skeleton" aria-hidden
        style={{ left: `${left}rem`, top: `${top}rem`, width: `${width}rem`, height: `${height}rem` }}>
        <span className="top" />
      </span>
    ))}
    {hint && (
      <div className="hint">
        <i />
        {hint}
      </div>
    )}
  </div>
);
