import { type Rgb, THEME_COLORS } from '@/data/musicThemes';
import { parseJson } from './json';

/** The seven colours of a gradient over the keyboard. As text they are the fields c1 to c7 of a JSON object. */
export type ThemeStops = readonly Rgb[];

const COUNT = 7;
const toLevel = (value: number) => Math.min(255, Math.max(0, Math.round(value)));

export const mixColors = (from: Rgb, to: Rgb, share: number): Rgb => {
  const channel = (at: 0 | 1 | 2) => Math.round(from[at] * (1 - share) + to[at] * share);
  return [channel(0), channel(1), channel(2)];
};

export const interpolateTo7 = (left: Rgb, middle: Rgb, right: Rgb): ThemeStops => [
  left,
  mixColors(left, middle, 1 / 3),
  mixColors(left, middle, 2 / 3),
  middle,
  mixColors(middle, right, 1 / 3),
  mixColors(middle, right, 2 / 3),
  right,
];

/** Black for what is no colour of six digits. */
export function hexToRgb(hex: string): Rgb {
  const digits = /^#?([\da-f]{6})$/i.exec(hex)?.[1] ?? '000000';
  const channel = (at: number) => parseInt(digits.slice(at, at + 2), 16);
  return [channel(0), channel(2), channel(4)];
}

function asRgb(value: unknown): Rgb | undefined {
  const isColour = Array.isArray(value) && value.length === 3 && value.every(Number.isFinite);
  return isColour ? value.map(toLevel) as unknown as Rgb : undefined;
}

/** A stop that is missing lies between those that are there. */
function withoutGaps(found: readonly (Rgb | undefined)[]): ThemeStops | undefined {
  const known = found.flatMap((colour, at) => (colour ? [{ colour, at }] : []));
  if (known.length === 0) return undefined;
  return found.map((colour, at) => {
    const before = known.findLast((stop) => stop.at <= at) ?? known[0];
    const after = known.find((stop) => stop.at >= at) ?? before;
    return colour ?? mixColors(before.colour, after.colour, (at - before.at) / (after.at - before.at || 1));
  });
}

function stopsIn(stored: string): ThemeStops | undefined {
  const theme: Record<string, unknown> = Object(parseJson(stored));
  if (theme.c1 && theme.c7) return withoutGaps(Array.from({ length: COUNT }, (_, at) => asRgb(theme[`c${at + 1}`])));
  const [left, middle, right] = [theme.left, theme.middle, theme.right].map(asRgb);
  return left && middle && right && interpolateTo7(left, middle, right);
}

/** Reads a stored theme: seven stops, three colours, or the name of a theme. */
export function parseStoredCustomColors(stored: string): ThemeStops {
  const { leftColor, middleColor, rightColor } =
    THEME_COLORS[Object.hasOwn(THEME_COLORS, stored) ? stored : 'neon-cyan'];
  return stopsIn(stored) ?? interpolateTo7(leftColor, middleColor, rightColor);
}

export const serializeThemeColor = (stops: ThemeStops) =>
  JSON.stringify(Object.fromEntries(stops.map((stop, at) => [`c${at + 1}`, stop])));

/** The colour at a place from the left edge, 0, to the right one, 1. */
export function getThemeGradientColor(stops: ThemeStops, ratio: number): Rgb {
  const place = Math.min(1, Math.max(0, ratio)) * (COUNT - 1);
  const segment = Math.min(Math.floor(place), COUNT - 2);
  return mixColors(stops[segment], stops[segment + 1], place - segment);
}
