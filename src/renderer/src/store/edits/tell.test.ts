/*
 * Hands `tell` promises that end in different ways and checks three things for each: the boolean
 * it resolves to, the toast shown, and how often `console.error` was called. Only `sonner` is
 * replaced, so each text still goes through the real lookup before it lands in `shown`.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { SessionEnded } from '@/apis/service';

const shown: string[] = [];
vi.mock('sonner', () => ({
  toast: Object.fromEntries(
    ['success', 'error'].map((kind) => [kind, (text: string) => shown.push(`${kind}: ${text.trim()}`)]),
  ),
}));
const { Refusal, tell } = await import('./tell');

const logged = vi.spyOn(console, 'error').mockImplementation(() => {});
beforeEach(() => {
  shown.length = 0;
  logged.mockClear();
});

const telling = { log: '[Trial]', success: { text: 'toast.saved' } } as const;

test.each(
  [
    ['done', async () => {}, {}, true, 'success: Saved', 0],
    [
      'refused',
      async () => {
        throw new Refusal('toast.macroPlayCountRange', { min: 1, max: 255 });
      },
      {},
      false,
      /1.*255/,
      0,
    ],
    [
      'failed',
      async () => {
        throw new Error('timeout');
      },
      {},
      false,
      'error: Failed to write to device',
      1,
    ],
    [
      'failed, with a text of its own',
      async () => {
        throw new Error('x');
      },
      { failure: 'toast.saveFailed' },
      false,
      /[Ss]ave/,
      1,
    ],
    [
      'cut off by signing out',
      async () => {
        throw new SessionEnded();
      },
      {},
      false,
      null,
      1,
    ],
    [
      'failed quietly',
      async () => {
        throw new Error('x');
      },
      { isQuiet: true },
      false,
      null,
      1,
    ],
  ] as const,
)('an act that is %s', async (_how, act, more, done, message, logs) => {
  expect(await tell(act(), { ...telling, ...more })).toBe(done);
  // The whole array is compared, so a second toast would fail too. A string works as a pattern
  // like the regular expressions do, and `null` means that nothing may be shown, even where the
  // error was logged.
  expect(shown).toEqual(message === null ? [] : [expect.stringMatching(message)]);
  expect(logged).toHaveBeenCalledTimes(logs);
});
