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

/** Where the serial number ends. */
const [SERIAL, SIZE] = [0x22, 64];

/** Waits until the whole keyboard was read, to its last byte. */
export const wasRead = (keyboard: TestKeyboard, since = 0) =>
  expect.poll(async () => {
    const log = await keyboard.log(since);
    // The last part, whatever its length.
    const endsReading = ({ from, hex }: LogEntry) => {
      const [command, start, , length] = Buffer.from(hex.slice(2, 10), 'hex');
      return from === 'host' && command === SERIAL && start! + length! === SIZE;
    };
    const end = log.findIndex(endsReading);
    return end >= 0 && log.slice(end).some(({ from }) => from === 'keyboard');
  }).toBe(true);
