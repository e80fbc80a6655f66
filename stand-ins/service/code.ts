import { createHash } from 'node:crypto';
import codePage from './page/code.html?raw';

const SIDE = 33;

/** Looks like a code and says nothing: no phone could reach this service. */
function modules(state: string): string {
  const bits = Array.from({ length: 5 }, (_, part) => [...createHash('sha256').update(`${part}${state}`).digest()])
    .flat();
  const corners = [[0, 0], [SIDE - 7, 0], [0, SIDE - 7]] as const;
  const dark = (x: number, y: number) => {
    for (const [left, top] of corners) {
      const ring = Math.max(Math.abs(x - left - 3), Math.abs(y - top - 3));
      if (ring <= 4) return ring !== 4 && ring !== 2;
    }
    const at = y * SIDE + x;
    return (bits[at >> 3] >> (at & 7)) & 1;
  };
  const cells = Array.from({ length: SIDE * SIDE }, (_, at) => [at % SIDE, Math.floor(at / SIDE)]);
  return cells.filter(([x, y]) => dark(x, y)).map(([x, y]) => `M${x} ${y}h1v1h-1z`).join('');
}

/** The page inside the sign-in frame. A click on the code stands for a phone that scans it. */
export const codePageOf = (state: string) => codePage.replace('MODULES', modules(state));
