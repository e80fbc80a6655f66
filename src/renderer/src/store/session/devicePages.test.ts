import { expect, test, vi } from 'vitest';
import { open, plugIn } from '../../../../../tests/support/deviceLayer';
import { forgetLostSession, useDevicePages } from '@/store/session';

const SERIAL = 0x22;
const one = '0102030405ab';
const other = '0102030405ac';

test.each([
  ['the keyboard that had them', one, one, true],
  ['another one in its place', one, other, false],
  ['one that nobody can tell from another', '', '', false],
])('hidden pages are shown again for %s: %s, then %s', async (_whom, serial, next, isBack) => {
  for (const level of ['log', 'info', 'warn'] as const) vi.spyOn(console, level).mockImplementation(() => {});
  const keyboard = plugIn({ productId: 12924, serial });
  await open(keyboard);
  const { turn } = useDevicePages.getState();
  keyboard.unplug();
  await vi.waitFor(() => {
    forgetLostSession();
    expect(useDevicePages.getState().areShown).toBe(false);
  });
  keyboard.memory.area(SERIAL)!.set(Buffer.from(next.padEnd(12, '0'), 'hex'));
  keyboard.plug();
  const shown: number[] = [];
  const stop = useDevicePages.subscribe((pages) => pages.areShown && shown.push(pages.turn));
  await open(keyboard);
  stop();
  expect(shown).toEqual([isBack ? turn : turn + 1]);
});
