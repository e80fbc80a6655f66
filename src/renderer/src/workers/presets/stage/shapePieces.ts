import type { ShapeProperty } from './stageMembers';

type Values = Partial<Record<ShapeProperty, unknown>>;

/** Of one shape: lines, and dashes, which the browser draws one by one. */
const MOST_PIECES = 5000;
/** Shadows, fills, or colours of a gradient. */
const MOST_PARTS = 20;
const MOST_DEPTH = 6;

const numbersOf = (value: unknown): number[] => {
  if (typeof value === 'string') return (value.match(/[a-z]|-?[\d.]+/gi) ?? []).map((part) => Number(part) || 0);
  return Array.isArray(value) ? value.map(Number) : [];
};
const sumOf = (numbers: number[]) => numbers.reduce((sum, number) => sum + Math.abs(number), 0);
const size = (value: unknown) => Math.abs(Number(value ?? 100));

/** No outline is longer: the next point lies as far away as both are from the middle, or as long as an arc. */
function longestOutline({ points, path, width, height, corners }: Values): number {
  const told = numbersOf(points ?? path);
  if (typeof path === 'string') return 7 * sumOf(told);
  if (!told.length) return (size(width) + size(height)) * Math.max(2, Number(corners ?? 0));
  let length = 0;
  for (let i = 2; i < told.length; i++) length += Math.abs(told[i] - told[i - 2]);
  return 2 * length;
}

/** How many lines and dashes a shape falls into. */
function piecesOf(values: Values): number {
  const lines = numbersOf(values.points ?? values.path).length / 2;
  const dashes = numbersOf(values.dashPattern);
  const sum = sumOf(dashes);
  return lines + (sum > 0 ? (longestOutline(values) * dashes.length) / sum : 0);
}

/** Numbers, texts and lists of them, colours and gradients; nothing that names an address. */
function isHarmless(value: unknown, depth = 0): boolean {
  if (value === null || ['number', 'boolean'].includes(typeof value)) return true;
  if (typeof value === 'string') return !/url|:\/\//i.test(value);
  if (typeof value !== 'object' || depth > MOST_DEPTH) return false;
  const parts = Object.entries(value);
  if (parts.length > MOST_PARTS && parts.some(([, part]) => typeof part !== 'number')) return false;
  return parts.every(([key, part]) => !/^(url|__proto__)$/.test(key) && isHarmless(part, depth + 1));
}

const shapes: readonly string[] = ['points', 'path', 'dashPattern', 'width', 'height', 'corners'];

/** Whether a shape with these values can still be drawn in good time when it gets one more. */
export const isBearable = (values: Values, name: ShapeProperty, value: unknown): boolean =>
  isHarmless(value) && (!shapes.includes(name) || piecesOf({ ...values, [name]: value }) <= MOST_PIECES);
