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

/** Where the serial number ends, and the macros of most keyboards. */
const SERIAL = [0x22, 64] as const;
const MACROS = [0x1b, 256] as const;

/** Waits until the whole keyboard was read, to its last byte. */
export const wasRead = (keyboard: TestKeyboard, since = 0, [area, size]: typeof SERIAL | typeof MACROS = SERIAL) =>
  expect.poll(async () => {
    const log = await keyboard.log(since);
    // The last part, whatever its length.
    const endsReading = ({ from, hex }: LogEntry) => {
      const [command, start, , length] = Buffer.from(hex.slice(2, 10), 'hex');
      return from === 'host' && command === area && start! + length! === size;
    };
    const end = log.findIndex(endsReading);
    return end >= 0 && log.slice(end).some(({ from }) => from === 'keyboard');
  }).toBe(true);

/** The same of one that has no profile here yet. */
export const wasFirstRead = (keyboard: TestKeyboard) => wasRead(keyboard, 0, MACROS);
