/*
 * Checks how the selection and the set of breathing keys change together over a series of user
 * actions. Each table row lists actions as functions from one `LightChoice` to the next; they are
 * applied in order and the result is compared as sorted letters. The first table starts with
 * breathing keys, the second with `null`, which has to stay `null`.
 */
import { expect, test } from 'vitest';
import {
  begun,
  selectedIds,
  type LightChoice,
  selectionOf,
  unpressed,
  withPressed,
  withReplaced,
} from './lightSelection';

type Act = (now: LightChoice) => LightChoice;

/**
 * The first key of a sweep decides for the others. After W and S were pressed, a sweep from S
 * finds S selected, so `adds` is false and both are taken out, which leaves A and E breathing.
 * After a colour `begun` is empty, so the same key would be added again.
 */
const press = (...swept: string[]): Act => (now) => {
  const before = begun(now);
  const adds = !before[swept[0]!];
  return withPressed(now, { ...before, ...Object.fromEntries(swept.map((key) => [key, adds])) });
};
const button = (...keys: string[]): Act => (now) => withReplaced(now, selectionOf(keys));
/**
 * Stands for a chosen colour: the selection stays, but the next press starts from nothing.
 */
const colour: Act = (now) => ({ ...now, isFinished: true });

/** A W E breathe at first, S and D are steady. */
test.each<[string, Act[], selected: string, breathing: string]>([
  ['nothing was pressed since the mode began', [], 'AEW', 'AEW'],
  ['a breathing key is pressed', [press('A')], 'A', 'AEW'],
  ['it has got two colours', [press('A'), colour, colour], 'A', 'AEW'],
  ['another key is pressed then', [press('A'), colour, press('E')], 'E', 'AEW'],
  ['two keys are pressed', [press('A'), press('S')], 'AS', 'AESW'],
  ['a steady key is pressed', [press('S')], 'S', 'AESW'],
  ['it is pressed once more', [press('S'), press('S')], '', 'AEW'],
  ['a breathing key is pressed twice', [press('A'), press('A')], '', 'EW'],
  ['a breathing key is pressed again for its next colour', [press('A'), colour, press('A')], 'A', 'AEW'],
  ['a button selects', [button('D', 'S')], 'DS', 'DS'],
  ['a key is pressed after a button', [button('D', 'S'), press('D')], 'D', 'DS'],
  ['all are taken out', [button()], '', ''],
  ['a key is pressed after that', [button(), press('A')], 'A', 'A'],
  ['a sweep goes over both kinds', [press('W', 'S', 'E')], 'ESW', 'AESW'],
  ['a sweep takes out', [press('W', 'S'), press('S', 'W')], '', 'AE'],
])('while keys breathe: %s', (_name, acts, selected, breathing) => {
  const now = acts.reduce((before, act) => act(before), unpressed(selectionOf(['A', 'W', 'E'])));
  expect([now.selected, now.breathing!].map((keys) => selectedIds(keys).sort().join(''))).toEqual([
    selected,
    breathing,
  ]);
});

test.each<[string, Act[], selected: string]>([
  ['a key is taken out of what a button has selected', [button('A', 'S', 'D'), press('S')], 'AD'],
  ['after a colour a press selects anew', [press('A'), press('S'), colour, press('D')], 'D'],
])('while none breathes: %s', (_name, acts, selected) => {
  // Without breathing a button leaves `isFinished` false, so pressing S after A, S and D takes S
  // out and leaves A and D.
  const now = acts.reduce((before, act) => act(before), unpressed(null));
  expect(selectedIds(now.selected).sort().join('')).toBe(selected);
  expect(now.breathing).toBeNull();
});
