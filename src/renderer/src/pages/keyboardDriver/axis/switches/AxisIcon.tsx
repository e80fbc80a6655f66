import { cn } from '@/components/ui';
import './axisIcon.css';

/** The stem of a switch between its walls. One element: 87 keys with drawings of their own would hold up the page. */
export const AxisGlyph = () => <i className="axis-glyph" aria-hidden />;

/** The badge of a switch. `ground` is the class of its colour. */
export const AxisIcon = ({ ground, className }: { ground?: string; className?: string }) => (
  <span className={cn('axis-icon', ground, className)}>
    <AxisGlyph />
  </span>
);
