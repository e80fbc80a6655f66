import { limits } from '../sandbox/limits';
import type { ShapeProperty } from './stageMembers';

type Values = Partial<Record<ShapeProperty, unknown>>;

const MOST_DEPTH = 6;

const numberInPath = /-?(?:\d+\.?\d*|\.\d+)(?:e[+-]?\d+)?/gi;
const numbersOf = (value: unknown): number[] =>
  (typeof value === 'string' ? value.match(numberInPath) ?? [] : Array.isArray(value) ? value : []).map(Number);
const sumOf = (numbers: number[]) => numbers.reduce((sum, number) => sum + Math.abs(number), 0);
const size = (value: unknown) => Math.abs(Number(value ?? 100));

/** How many lines and dashes a shape falls into, at most. */
function piecesOf({ points, path, width, height, corners, dashPattern }: Values): number {
  const [line, outline, dashes] = [points, path, dashPattern].map(numbersOf);
  const box = (size(width) + size(height)) * Math.max(2, Number(corners ?? 0));
  const steps = sumOf(line.slice(2).map((number, i) => number - line[i]));
  // A curve leads round its points, and an arc round a circle.
  const length = box + 2 * steps + 7 * sumOf(outline);
  const period = sumOf(dashes);
  return (line.length + outline.length) / 2 + (period > 0 ? (length * dashes.length) / period : 0);
}

/** Numbers, texts and lists of them, colours and gradients; nothing that names an address. */
function isHarmless(value: unknown, depth = 0): boolean {
  if (value === null || ['number', 'boolean'].includes(typeof value)) return true;
  if (typeof value === 'string') return !/url|:\/\//i.test(value);
  if (typeof value !== 'object' || depth > MOST_DEPTH) return false;
  const parts = Object.entries(value);
  if (parts.length > limits.stage.parts && parts.some(([, part]) => typeof part !== 'number')) return false;
  return parts.every(([key, part]) => !/^(url|__proto__)$/.test(key) && isHarmless(part, depth + 1));
}

const shapes: readonly string[] = ['points', 'path', 'dashPattern', 'width', 'height', 'corners'];

/** Whether a shape with these values can still be drawn in good time when it gets one more. */
export const isBearable = (values: Values, name: ShapeProperty, value: unknown): boolean =>
  isHarmless(value) && (!shapes.includes(name) || piecesOf({ ...values, [name]: value }) <= limits.stage.pieces);
