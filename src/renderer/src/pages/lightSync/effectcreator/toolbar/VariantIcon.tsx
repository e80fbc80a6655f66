/*
 * Draws an outline in a square view box, centred, with room for its line.
 */
import type { Outline } from '../catalogue/outline';

/** The shape itself, in small. */
export function VariantIcon({ path, box: [x, y, width, height], lineWidth = 0, dashes }: Outline) {
  const side = Math.max(width, height) + lineWidth;
  // A box of 0 0 40 20 with a line of 4 becomes -2 -12 44 44.
  const box = [x - (side - width) / 2, y - (side - height) / 2, side, side];
  return (
    <svg viewBox={box.join(' ')} aria-hidden="true">
      <path
        d={path}
        strokeWidth={lineWidth}
        className={lineWidth ? 'line' : undefined}
        strokeDasharray={dashes?.join(' ')}
      />
    </svg>
  );
}
