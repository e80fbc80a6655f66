/*
 * Checks that preview and light stay paused for the whole of a batch, nested ones included, and go
 * on once however it ends. A mocked light engine counts the resumes, and fake timers run through
 * the three-second limit without waiting.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { lightEngine } from '../../../../../tests/support/deviceLayer';
import { isPreviewing, usePreviewDeviceStore, withHighPriorityBatch } from '@/store/activeDevice';

const isPaused = () => usePreviewDeviceStore.getState().isBatchOpen;
const resumed = () => lightEngine.resumeSync.mock.calls.length;
/**
 * Turns a rejection into its message, so that it is handled while the timers still run and one
 * column can hold either outcome.
 */
const settled = (batch: Promise<unknown>) => batch.then(() => 'done', (error: Error) => error.message);
const never = () => new Promise<never>(() => {});
const fail = (message: string) => async () => {
  throw new Error(message);
};

beforeEach(() => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  vi.useFakeTimers();
  lightEngine.resumeSync.mockClear();
});

afterEach(() => {
  vi.useRealTimers();
  // The store outlives a test, so a keyboard paused in one would still be paused in the next.
  usePreviewDeviceStore.getState().resumePreview();
});

test.each([
  ['ends well', undefined, async () => {}, 'done'],
  ['fails', undefined, fail('no answer'), 'no answer'],
  ['is not let in, since the light fails to pause', fail('no light'), async () => {}, 'no light'],
  ['has waited three seconds for a light that does not pause', never, async () => {}, 'done'],
])('preview and light go on when a batch %s', async (_way, pause, body, outcome) => {
  // Once is enough: the nested batch raises the depth from 1 to 2 and waits for the same pause
  // instead of asking for another.
  if (pause) lightEngine.pauseSync.mockImplementationOnce(pause);
  const seen: boolean[] = [];
  const batch = settled(withHighPriorityBatch('keyboard', async () => {
    seen.push(isPaused());
    await withHighPriorityBatch('another', body);
    seen.push(isPaused());
  }));
  // At 2900 ms only the light that never pauses still holds its batch back. The next 200 ms pass
  // the limit of 3000, and the body runs after all.
  await vi.advanceTimersByTimeAsync(2900);
  expect(isPaused()).toBe(pause === never);
  await vi.advanceTimersByTimeAsync(200);
  expect(await batch).toBe(outcome);
  expect([isPaused(), resumed()]).toEqual([false, 1]);
  // Holds for an empty list too, which is what a failed pause leaves, since the body never ran.
  expect(seen.every(Boolean)).toBe(true);
});

test('a preview that somebody pauses while a keyboard is read stays paused', async () => {
  const { registerPreviewDevice, pausePreviewOn } = usePreviewDeviceStore.getState();
  registerPreviewDevice('keyboard');
  // The end of the batch clears `isBatchOpen` only and leaves `pausedDeviceIds` as it is.
  await withHighPriorityBatch('keyboard', async () => pausePreviewOn('keyboard'));
  expect(isPreviewing('keyboard')).toBe(false);
});
