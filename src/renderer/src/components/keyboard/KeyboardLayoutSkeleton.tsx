import type { LayoutRow } from '@/data/deviceConfig';
import './board.css';
import './keyboardLayoutSkeleton.css';

interface KeyboardLayoutSkeletonProps {
  layout: readonly LayoutRow[];
  width: string;
  height: string;
  /** The accessible name. */
  label: string;
  /** Says over the board what is going on. */
  syncHint?: string;
}

/** In rem, as the layouts are. */
interface Face {
  sides: number;
  top: number;
  bottom: number;
  corner: number;
}

const skirt: Face = { sides: 0, top: 0, bottom: 0, corner: 0.4375 };
const face: Face = { sides: 0.1875, top: 0.125, bottom: 0.3125, corner: 0.3125 };

/** This part of every cap. */
const outline = (layout: readonly LayoutRow[], { sides, top, bottom, corner }: Face) =>
  layout.flat().map((cap) => {
    const [across, down] = [cap.width - 2 * (sides + corner), cap.height - top - bottom - 2 * corner];
    const turn = (x: number, y: number) => `a${corner} ${corner} 0 0 1 ${x * corner} ${y * corner}`;
    return `M${cap.left + sides + corner} ${cap.top + top}h${across}${turn(1, 1)}v${down}${turn(-1, 1)}h${-across}`
      + `${turn(-1, -1)}v${-down}${turn(1, -1)}z`;
  }).join('');

/** Says in one line what is going on. */
export const SyncHint = ({ text }: { text: string }) => (
  <div className="sync-hint">
    <i />
    {text}
  </div>
);

/** Stands for a keyboard while it is read: its caps without legends. One drawing, since it comes in a hurry. */
export const KeyboardLayoutSkeleton = ({ layout, width, height, label, syncHint }: KeyboardLayoutSkeletonProps) => (
  <div className="keyboard-skeleton" role="region" aria-busy aria-label={label} style={{ width, height }}>
    <div className="keyboard-case" />
    <svg viewBox={`0 0 ${parseFloat(width)} ${parseFloat(height)}`} aria-hidden>
      <path className="skirt" d={outline(layout, skirt)} />
      <path className="face" d={outline(layout, face)} />
    </svg>
    {syncHint && <SyncHint text={syncHint} />}
  </div>
);
