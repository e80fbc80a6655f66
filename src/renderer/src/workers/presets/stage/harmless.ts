import { limits } from '../sandbox/limits';
import type { ShapeProperty } from './stageMembers';

const MOST_DEPTH = 6;
const MOST_NUMBERS = 2 * limits.stage.pieces;

/** Zeros need no blanks between them. */
const numberInPath = /0(?!\.)|(?:\d+\.?\d*|\.\d+)(?:e[+-]?\d+)?/gi;

/** The stage's kit knows more letters than paths have, and goes round and round a circle by some. */
const isPath = (text: unknown) =>
  typeof text === 'string' && !/[^\smlhvcsqtaz\d.,e+-]/i.test(text)
  && (text.match(numberInPath)?.length ?? 0) <= MOST_NUMBERS;

/** Numbers, texts and lists of them, colours and gradients; nothing that names an address or brings its own dashes. */
function isPlain(value: unknown, depth = 0): boolean {
  if (value === null || ['number', 'boolean'].includes(typeof value)) return true;
  if (typeof value === 'string') return !/url|:\/\//i.test(value);
  if (typeof value !== 'object' || depth > MOST_DEPTH) return false;
  const parts = Object.entries(value);
  if (parts.length > limits.stage.parts && parts.some(([, part]) => typeof part !== 'number')) return false;
  return parts.length <= MOST_NUMBERS
    && parts.every(([key, part]) => !/^(url|style|__proto__)$/.test(key) && isPlain(part, depth + 1));
}

/** Whether a shape can have this value. Its dashes are counted when it is drawn. */
export const isHarmless = (name: ShapeProperty, value: unknown): boolean =>
  name === 'path'
    ? isPath(value)
    : isPlain(value) && !(name.endsWith('Angle') && Math.abs(Number(value)) > limits.stage.angle);
