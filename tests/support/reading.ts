import { expect } from 'vitest';
import { areas, refreshedAreas } from '../../src/shared/keyboard';
import { GamingKeyboard2 } from '../../src/shared/protocol';
import type { LogEntry, TestKeyboard } from '../keyboard';

/** Every area that is read with a whole keyboard, in order: its description first, its serial number last. */
export const everything = [
  '12',
  ...refreshedAreas.map((area) => GamingKeyboard2[areas[area].read].toString(16)),
  '30 22',
].join(' ');

/** The same of one that has no profile here yet: to its first one belong its macros. */
export const firstReading = `${everything} 1b`;

/** The last part of the serial number: whatever its length, it ends at byte 64. */
function endsReading({ from, hex }: LogEntry) {
  const [command, start, , length] = Buffer.from(hex.slice(2, 10), 'hex');
  return from === 'host' && command === 0x22 && start! + length! === 64;
}

/** Waits until the whole keyboard was read, to its last byte. */
export const wasRead = (keyboard: TestKeyboard, since = 0) =>
  expect.poll(async () => {
    const log = await keyboard.log(since);
    const end = log.findIndex(endsReading);
    return end >= 0 && log.slice(end).some(({ from }) => from === 'keyboard');
  }).toBe(true);
