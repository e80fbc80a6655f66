import type { PixelFrame } from '@/lib/screenRegions';

/** Looks at some eighty pixels. */
export function isBlackFrame({ data }: PixelFrame): boolean {
  const step = Math.max(4, Math.floor(data.length / 80 / 4) * 4);
  for (let at = 0; at < data.length; at += step) {
    if (data[at] || data[at + 1] || data[at + 2]) return false;
  }
  return true;
}
