/*
 * Checks how the cells of a light grid are numbered and grouped by key code.
 */
import { expect, test } from 'vitest';
import type { LayoutRow } from '@/data/deviceConfig';
import { computePositions } from './lightCells';

test('lights are numbered row by row, also under keys that the board lacks; gaps take no number', () => {
  const rows = [['ShiftLeft', 'KeyZ', 'Space', 'Escape'].map((code) => ({ code }))] as unknown as LayoutRow[];
  // Power takes number 0 although the board lacks it, so ShiftLeft starts at 1. Escape has no cell
  // and therefore no entry in the result.
  const positions = computePositions([
    ['Power', null, 'ShiftLeft', 'ShiftLeft-undefined', 'KeyZ'],
    ['undefined', 'Space', 'Space', 'ShiftLeft'],
  ], rows);
  const numbers = Object.fromEntries([...positions].map(([code, cells]) => [code, cells.map(({ index }) => index)]));
  expect(numbers).toEqual({ ShiftLeft: [1, -1, 5], KeyZ: [2], Space: [3, 4] });
  expect(positions.get('ShiftLeft')![1]).toEqual({ row: 0, col: 3, isNull: true, index: -1 });
});
