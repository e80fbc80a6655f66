/**
 * Computes the top left corner of a floating box beside an anchor, in whole pixels. `place` has
 * `beside` work out the spot on the wished side and on the opposite one, chooses between them and
 * then pushes the result in from the window's edges. Nothing is read from the page, so the caller
 * measures first.
 */
export type Side = 'top' | 'bottom' | 'left' | 'right';

interface Box {
  left: number;
  top: number;
  width: number;
  height: number;
}

const opposite = { top: 'bottom', bottom: 'top', left: 'right', right: 'left' } as const;
const margin = 8;

function beside(anchor: Box, size: Pick<Box, 'width' | 'height'>, side: Side, gap: number) {
  const middle = {
    left: anchor.left + (anchor.width - size.width) / 2,
    top: anchor.top + (anchor.height - size.height) / 2,
  };
  switch (side) {
    case 'top':
      return { ...middle, top: anchor.top - size.height - gap };
    case 'bottom':
      return { ...middle, top: anchor.top + anchor.height + gap };
    case 'left':
      return { ...middle, left: anchor.left - size.width - gap };
    case 'right':
      return { ...middle, left: anchor.left + anchor.width + gap };
  }
}

/** Where a box lies beside its anchor: on the wished side or, without room there, on the other; never cut off. */
export function place(
  anchor: Box,
  size: Pick<Box, 'width' | 'height'>,
  view: Pick<Box, 'width' | 'height'>,
  side: Side,
  gap: number,
) {
  // Tests only the axis of the side; the other one is left to `keep`.
  const fits = ({ left, top }: { left: number; top: number }) =>
    side === 'top' || side === 'bottom'
      ? top >= margin && top + size.height <= view.height - margin
      : left >= margin && left + size.width <= view.width - margin;
  const wished = beside(anchor, size, side, gap);
  const other = beside(anchor, size, opposite[side], gap);
  // With no room on either side the wished one stays, and `keep` may then slide the box over its
  // anchor.
  const { left, top } = fits(wished) || !fits(other) ? wished : other;
  const keep = (at: number, length: number, room: number) =>
    Math.round(Math.max(margin, Math.min(at, room - length - margin)));
  return { left: keep(left, size.width, view.width), top: keep(top, size.height, view.height) };
}
