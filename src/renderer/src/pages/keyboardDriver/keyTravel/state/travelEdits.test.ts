/*
 * Checks how createTravelEdits orders, merges and drops writes and what its store shows meanwhile,
 * with fake timers instead of real waiting. Each test works on an instance from sample, whose
 * write function records slot and press value as text. The first three tests compare that record;
 * the last two read draft and underWay from the store.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTravelEdits } from './travelEdits';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

const change = (slot: number, press: number) => ({ slots: [slot], values: { press }, isCoupled: false });

function sample() {
  const written: string[] = [];
  const edits = createTravelEdits(async ({ slots, values }) => void written.push(`${slots}: ${values.press}`));
  return { edits, written };
}

test("a run of steps is written once; another key's step does not take its place", () => {
  const { edits, written } = sample();
  for (const press of [1, 2, 3]) {
    edits.commitSoon(change(20, press));
    // One millisecond short of the 900 ms wait, so each step arrives while the one before still
    // waits and starts the wait anew.
    vi.advanceTimersByTime(899);
  }
  expect(written).toEqual([]);
  edits.commitSoon(change(21, 9));
  // Slot 21 is another target, so the waiting step of slot 20 is sent at once, before any time
  // passes.
  expect(written).toEqual(['20: 3']);
  vi.advanceTimersByTime(900);
  expect(written).toEqual(['20: 3', '21: 9']);
});

test('a value that follows at once takes the place of waiting steps; a drag lets them go first', () => {
  const { edits, written } = sample();
  edits.commitSoon(change(20, 1));
  void edits.commit(change(20, 2));
  edits.commitSoon(change(20, 3));
  edits.preview(change(20, 4));
  edits.endPreview();
  vi.runAllTimers();
  expect(written).toEqual(['20: 2', '20: 3']);
});

test('steps that meant two values are not replaced by one that means a single one', () => {
  const { edits, written } = sample();
  edits.commitSoon({ ...change(20, 1), isCoupled: true });
  // Slot and value name match, but isCoupled differs, so the first step is flushed rather than
  // cancelled.
  edits.commitSoon(change(20, 2));
  vi.runAllTimers();
  expect(written).toEqual(['20: 1', '20: 2']);
});

test('what is on its way stays shown until its end, whatever is dragged meanwhile', async () => {
  const { edits } = sample();
  const sent = edits.commit(change(20, 1));
  edits.preview(change(20, 2));
  expect(edits.store.getState().underWay).toHaveLength(1);
  await sent;
  expect(edits.store.getState()).toEqual({ draft: change(20, 2), underWay: [] });
});

test('a preview that was left stays only until another value comes', () => {
  const { edits } = sample();
  edits.preview(change(20, 1));
  edits.renew();
  edits.leavePreview();
  // After leavePreview this keeps the draft; the next renew clears it.
  edits.endPreview();
  expect(edits.store.getState().draft).toEqual(change(20, 1));
  edits.renew();
  expect(edits.store.getState().draft).toBeNull();
});
