/*
 * Checks the selection that results when a pointer passes over keys, including when it turns back.
 */
import { expect, test } from 'vitest';
import { extendStroke, paintedSelection, startStroke } from './paintSelection';

/**
 * The first key sets whether the stroke adds or removes. With 9 selected, the path 3, 6, 9, 12, 6
 * shrinks to 3, 6: 12 drops out and 9 stays.
 */
const paint = (selected: number[], [first, ...rest]: number[]) =>
  paintedSelection(rest.reduce(extendStroke, startStroke(selected, first)));

test.each([
  ['one press selects', [30], [6], [6, 30]],
  ['one press on a selected key takes it out', [6, 30], [6], [30]],
  ['painting adds and sorts by number', [9], [120, 30, 6], [6, 9, 30, 120]],
  ['painting from a selected key only takes out', [3, 6, 9], [6, 9, 12], [3]],
  ['going back gives keys their former state', [9], [3, 6, 9, 12, 6], [3, 6, 9]],
  ['going back to the first key leaves one change', [], [3, 6, 9, 3], [3]],
])('%s', (_, selected, path, result) => {
  expect(paint(selected, path)).toEqual(result);
});
