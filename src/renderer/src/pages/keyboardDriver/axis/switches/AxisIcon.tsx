import { cn } from '@/components/ui';
import './axisIcon.css';

/** The stem of a switch between its walls. */
export const AxisGlyph = () => (
  <svg viewBox="0 0 10 8" fill="none" stroke="currentColor" aria-hidden>
    <path strokeWidth={0.5} d="M2 1H1V7H2M8 1H9V7H8" />
    <path d="M3 4H7M5 2V6" />
  </svg>
);

/** The badge of a switch. `ground` is the class of its colour. */
export const AxisIcon = ({ ground, className }: { ground?: string; className?: string }) => (
  <span className={cn('axis-icon', ground, className)}>
    <AxisGlyph />
  </span>
);
