import { useId, useMemo } from 'react';
import type { KeyboardLayoutConfig, LayoutKey, LayoutRow } from '@/data/deviceConfig';
import { lightOf } from './productLight';

type Inset = readonly [left: number, top: number, right: number, bottom: number];

/** How far each layer of a cap lies inside its outline, in rem. The light reaches out to its neighbours. */
const light: Inset = [-0.12, -0.12, -0.12, -0.12];
const top: Inset = [0.2, 0.12, 0.2, 0.33];

/** Where the caps of a small board nearly touch, they are drawn smaller: the light must find its way between them. */
function skirtOf(rows: readonly LayoutRow[]): Inset {
  const gaps = rows.flatMap((row) => row.slice(1).map((key, at) => key.left - row[at].left - row[at].width));
  const inset = Math.max(0, 0.2 - Math.min(...gaps.filter((gap) => gap > 0))) / 2;
  return [inset, inset, inset, inset];
}

/** All caps in one path: a board of ninety keys is painted as five shapes. */
function outline(keys: readonly LayoutKey[], [left, above, right, below]: Inset, radius: number) {
  const corner = (dx: number, dy: number) => `a${radius} ${radius} 0 0 1 ${dx * radius} ${dy * radius}`;
  return keys.map((key) => {
    const across = key.width - left - right - 2 * radius;
    const down = key.height - above - below - 2 * radius;
    return `M${key.left + left + radius} ${key.top + above}h${across}${corner(1, 1)}v${down}${corner(-1, 1)}`
      + `h${-across}${corner(-1, -1)}v${-down}${corner(1, -1)}z`;
  }).join('');
}

/** A keyboard that nobody has photographed, lit and tilted as it lies on a desk. */
export function ProductBoard({ productId, layout }: { productId: number; layout: KeyboardLayoutConfig }) {
  const id = useId();
  const keys = useMemo(() => layout.layout.flat(), [layout]);
  const lights = useMemo(() => outline(keys, light, 0.01), [keys]);
  const skirt = skirtOf(layout.layout);
  const width = parseFloat(layout.width);
  const height = parseFloat(layout.height);
  const colours = lightOf(productId);
  return (
    <svg className="product-board" viewBox={`0 0 ${width} ${height}`} aria-hidden>
      <linearGradient id={id} gradientUnits="userSpaceOnUse" x1={0} x2={width}>
        {colours.map((colour, at) => <stop key={colour} offset={at / (colours.length - 1)} stopColor={colour} />)}
      </linearGradient>
      <path className="spill" d={lights} fill={`url(#${id})`} />
      <rect className="case" width={width} height={height} rx={1} />
      <path className="gap" d={lights} fill={`url(#${id})`} />
      <path className="skirt" d={outline(keys, skirt, 0.45)} />
      <path className="top" d={outline(keys, top, 0.32)} />
    </svg>
  );
}
