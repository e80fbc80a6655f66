/*
 * Plays the steps of a user on the pure functions of the editor: board keys, picked keys, marks
 * and stored keys go in, and the slots, the next target and the form to be saved are compared. The
 * dynamic keystroke also goes through toAdvancedKey and back through withStored, to show that
 * nothing is lost on the way.
 */
import { describe, expect, test } from 'vitest';
import { decodeDeviceInfo } from '@shared/keyboard';
import {
  type Editor,
  missingIn,
  newEditor,
  resolveDksRowAndNextSelection,
  toAdvancedKey,
  withBoardKey,
  withDroppedKey,
  withMark,
  withoutKey,
  withPhysical,
  withPickedKey,
  withPoint,
  withStored,
} from './editor';

const [Q, W, E] = [{ index: 57, code: 'KeyQ' }, { index: 60, code: 'KeyW' }, { index: 63, code: 'KeyE' }];
/**
 * Like clicks one after another: each fills the target that the one before has left.
 */
const pick = (editor: Editor, ...codes: string[]) => codes.reduce(withPickedKey, editor);

describe('which slot comes next', () => {
  test('a key with two actions fills them in turn, once it has its place', () => {
    const empty = newEditor(1, 'mt', 100);
    // Without a physical key the target is -1, and a pick changes nothing.
    expect(pick(empty, 'KeyA').keys).toEqual(['', '']);
    const placed = withBoardKey(empty, Q)!;
    expect(withBoardKey(placed, W)).toMatchObject({ physical: W.index, target: 0 });
    // A stored key keeps its place, so another board key is refused.
    expect(withBoardKey({ ...placed, opened: { slot: 19, record: [] } }, W)).toBeUndefined();
    // KeyB fills the last slot and the target becomes -1, so KeyC is ignored.
    const full = pick(placed, 'KeyA', 'KeyB', 'KeyC');
    expect(full).toMatchObject({ keys: ['KeyA', 'KeyB'], target: -1 });
    expect(pick({ ...full, target: 1 }, 'KeyD', 'KeyE').keys).toEqual(['KeyA', 'KeyD']);
    expect(withPhysical(withoutKey(full, 0))).toMatchObject({ physical: undefined, target: -1 });
    const halfStored = { mode: 'mt', time: 100, hold: 'KeyA', tap: '' } as const;
    // The empty tap is slot 1, and that is what comes next.
    expect(withStored(empty, { slot: 19, record: [] }, halfStored, { keyStepMarker: 1 }).target).toBe(1);
  });

  test('a pair takes two different keys, and the first empty place first', () => {
    const one = withBoardKey(newEditor(1, 'rs', 0), Q)!;
    expect(withBoardKey(one, Q)).toBeUndefined();
    // Slot 0 still holds KeyQ, and a pair never overwrites.
    expect(withBoardKey({ ...one, target: 0 }, W)).toBeUndefined();
    const both = withBoardKey(one, W)!;
    expect([one, both].map(missingIn)).toEqual(['physical', undefined]);
    expect(withBoardKey(both, E)).toBeUndefined();
    expect(withBoardKey(withoutKey(both, 0), E)).toMatchObject({ keys: ['KeyE', 'KeyW'], places: [63, 60] });
  });

  // Rows, chosen row, rows afterwards, next choice. The next one is the first empty row behind the
  // filled one, then the first from the top, else the same row: filling row 3 of the third case
  // leads round to 0.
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

describe('a dynamic keystroke', () => {
  const info = decodeDeviceInfo([...Array(16).fill(0), 1, 0, 0, 0x7c, 1, 10, 0]);
  const begun = withBoardKey(newEditor(1, 'dks', 0), Q)!;
  const whole = [{ from: 0, to: 3 }] as const;
  const stored = (...actions: string[]) => {
    // Row 0 has this mark from the start; withMark replaces it there instead of adding a second.
    const marked = actions.reduce((editor, _, row) => withMark(editor, row, 0, whole[0]), pick(begun, ...actions));
    return withStored(newEditor(2, 'dks', 0), { slot: 19, record: [] }, toAdvancedKey(marked, info), info);
  };
  const keysOf = (editor: Editor) => editor.keys.map((key) => key.slice(3) || '–').join(' ');

  test('waits until each of its actions acts some time, and is then saved as it is shown', () => {
    const two = pick(begun, 'KeyA', 'KeyB');
    expect([newEditor(1, 'dks', 0), begun, two, withMark(two, 1, 2, { from: 2, to: 2 })].map(missingIn))
      .toEqual(['physical', { action: 0 }, { moment: 1 }, undefined]);
    // Emptying row 0 took its marks too, so the new action has no moment yet.
    expect(missingIn(pick(withoutKey(two, 0), 'KeyT'))).toEqual({ moment: 0 });
    const key = toAdvancedKey({ ...withMark(two, 1, 2, { from: 2, to: 2 }), points: [0.123, 1.2] }, info);
    // The expected numbers mean steps of 0.01 mm: 0.123 becomes 12 and 1.2 becomes 120.
    expect(key).toMatchObject({
      shallow: 12,
      deep: 120,
      rows: [{ key: 'KeyA', marks: whole }, { key: 'KeyB', marks: [{ from: 2, to: 2 }] }, { key: '' }, { key: '' }],
    });
    expect(toAdvancedKey(withStored(newEditor(2, 'dks', 0), { slot: 19, record: [] }, key, info), info)).toEqual(key);
  });

  test('loses no action that nobody took away', () => {
    expect(keysOf(pick(stored('KeyA', 'KeyB'), 'KeyC'))).toBe('A B C –');
    expect(keysOf(pick(withoutKey(stored('KeyA', 'KeyB', 'KeyC', 'KeyX'), 2), 'KeyY'))).toBe('A B Y X');
    // Emptying a row makes it the target. Otherwise the target would still be row 3, and KeyX
    // would replace KeyD.
    expect(keysOf(pick(withoutKey(pick(begun, 'KeyA', 'KeyB', 'KeyC', 'KeyD'), 0), 'KeyX'))).toBe('X B C D');
    // A drop on the chosen row moves the target on; if it stayed, KeyB would replace KeyA.
    expect(keysOf(pick(withDroppedKey(begun, 0, 'KeyA'), 'KeyB'))).toBe('A B – –');
    const { keys, marks } = withMark(pick(begun, 'KeyA', 'KeyB'), 1, 1, { from: 1, to: 2 });
    const moved = withBoardKey(withPhysical({ ...begun, keys, marks }), W);
    expect(moved).toMatchObject({ physical: W.index, keys, marks, target: 2 });
  });
});

// Starts from 0.5 and 3 within 0.1 to 3.8. Touching the other point counts as crossing it: a
// shallow 3 falls back to 0.1, a deep 0.5 to 3.8.
test.each(
  [
    ['shallow', 0, 1, [1, 3]],
    ['shallow as the deep one', 0, 3, [0.1, 3]],
    ['too shallow', 0, 0.05, [0.1, 3]],
    ['deep', 1, 2, [0.5, 2]],
    ['deep as the shallow one', 1, 0.5, [0.5, 3.8]],
    ['too deep', 1, 9, [0.5, 3.8]],
  ] as const,
)('a travel point: %s', (_, at, value, points) => {
  expect(withPoint([0.5, 3], at, value, [0.1, 3.8])).toEqual(points);
});
