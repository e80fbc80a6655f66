import { describe, expect, test } from 'vitest';
import { type AdvancedKey, decodeDeviceInfo } from '@shared/keyboard';
import {
  type Editor,
  isComplete,
  newEditor,
  resolveDksRowAndNextSelection,
  toAdvancedKey,
  withBoardKey,
  withMark,
  withoutKey,
  withPhysical,
  withPickedKey,
  withPoint,
  withStored,
} from './editor';

const [Q, W, E] = [{ index: 57, code: 'KeyQ' }, { index: 60, code: 'KeyW' }, { index: 63, code: 'KeyE' }];
const pick = (editor: Editor, ...codes: string[]) => codes.reduce(withPickedKey, editor);

describe('which slot comes next', () => {
  test('a key with two actions fills them in turn, once it has its place', () => {
    const empty = newEditor(1, 'mt', 100);
    expect(pick(empty, 'KeyA').keys).toEqual(['', '']);
    const placed = withBoardKey(empty, Q)!;
    expect(withBoardKey(placed, W)).toBeUndefined();
    const full = pick(placed, 'KeyA', 'KeyB', 'KeyC');
    expect(full).toMatchObject({ keys: ['KeyA', 'KeyB'], target: -1 });
    expect(pick({ ...full, target: 1 }, 'KeyD', 'KeyE').keys).toEqual(['KeyA', 'KeyD']);
    expect(withPhysical(withoutKey(full, 0))).toMatchObject({ physical: undefined, target: -1 });
  });

  test('a pair takes two different keys, and the first empty place first', () => {
    const one = withBoardKey(newEditor(1, 'rs', 0), Q)!;
    expect(withBoardKey(one, Q)).toBeUndefined();
    const both = withBoardKey(one, W)!;
    expect(isComplete(both)).toBe(true);
    expect(withBoardKey(both, E)).toBeUndefined();
    expect(withBoardKey(withoutKey(both, 0), E)).toMatchObject({ keys: ['KeyE', 'KeyW'], places: [63, 60] });
  });

  test.each<[string[], number, string[] | undefined, number | undefined]>([
    [['A', '', '', ''], 1, ['A', 'X', '', ''], 2],
    [['A', 'B', 'C', 'D'], 3, ['A', 'B', 'C', 'X'], 3],
    [['', 'B', 'C', ''], 3, ['', 'B', 'C', 'X'], 0],
    [['A', '', 'C', ''], -1, ['A', 'X', 'C', ''], 3],
    [['A', 'B', 'C', 'D'], -1, undefined, undefined],
  ])('rows %j with %i chosen', (keys, selected, next, nextSelection) => {
    expect(resolveDksRowAndNextSelection(keys, 'X', selected)).toEqual(next && { next, nextSelection });
  });
});

test('a dynamic keystroke begins anew with another physical key, and saves only bars that end somewhere', () => {
  const info = decodeDeviceInfo([...Array(16).fill(0), 1, 0, 0, 0x7c, 1, 10, 0]);
  const marked = withMark(pick(withBoardKey(newEditor(1, 'dks', 0), Q)!, 'KeyA', 'KeyB'), 1, 2, { from: 2 });
  const rows = (editor: Editor) => (toAdvancedKey(editor, info) as Extract<AdvancedKey, { mode: 'dks' }>).rows;
  expect(toAdvancedKey(marked, info)).toMatchObject({ shallow: 10, deep: 380 });
  expect(rows(marked).slice(0, 2))
    .toEqual([{ key: 'KeyA', marks: [{ from: 0, to: 3 }] }, { key: 'KeyB', marks: [] }]);
  expect(withoutKey(marked, 0).marks[0]).toEqual([]);
  const replaced = pick(withoutKey(pick(withBoardKey(newEditor(1, 'dks', 0), Q)!, 'KeyA'), 0), 'KeyT');
  expect([marked, replaced, withMark(replaced, replaced.keys.indexOf('KeyT'), 0, { from: 0, to: 3 })].map(isComplete))
    .toEqual([true, false, true]);
  expect(withPhysical(withMark(marked, 0, 0)).marks).toEqual([[{ from: 0, to: 3 }], [], [], []]);
  const stored = toAdvancedKey({ ...marked, points: [0.123, 1.2] }, info);
  expect(toAdvancedKey(withStored(newEditor(2, 'dks', 0), { slot: 19, record: [] }, stored, info), info)).toEqual(
    stored,
  );
});

test.each(
  [
    ['shallow', 0, 1, [1, 3]],
    ['shallow as the deep one', 0, 3, [3, 3.8]],
    ['too shallow', 0, 0.05, [0.1, 3]],
    ['deep', 1, 2, [0.5, 2]],
    ['deep as the shallow one', 1, 0.5, [0.1, 0.5]],
    ['too deep', 1, 9, [0.5, 3.8]],
    ['shallow, without room for the deep one', 0, 3.8, [0.1, 3]],
  ] as const,
)('a travel point: %s', (_, at, value, points) => {
  expect(withPoint([0.5, 3], at, value, [0.1, 3.8])).toEqual(points);
});
