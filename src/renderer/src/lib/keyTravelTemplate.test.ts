/*
 * Builds travel areas from factory values and compares them as hex text, then puts numbers on a
 * grid within limits.
 */
import { expect, it, test } from 'vitest';
import { buildDefaultKeyTravelTemplate, snap } from './keyTravelTemplate';

const factory = {
  defaultPressMarker: 200, defaultReleaseMarker: 100, defaultFastTiggerEn: 1, defaultFastPressMarker: 30,
  defaultFastReleaseMarker: 30, defaultAxis: 2, defaultBaseDeadZone: 20, defaultTopDeadZone: 10,
};
/**
 * Words go low byte first: 200 is c8 00, 30 with bit 14 set is 1e 40, and 2 << 12 over 20 is 14
 * 20.
 */
const record = 'c8 00 64 00 1e 40 1e 00 14 20 0a 00';

// Cutting six characters drops the last word, which records of 10 bytes lack.
it.each([
  ['long records', { keyTravelStep: 12, keyTraveSize: 24 }, `${record} ${record}`],
  ['short records', { keyTravelStep: 10, keyTraveSize: 10 }, record.slice(0, -6)],
  ['rapid trigger off', { keyTravelStep: 10, keyTraveSize: 10, defaultFastTiggerEn: 0, defaultFastPressMarker: 0x401e },
    record.slice(0, -6).replace('1e 40', '1e 00')],
  ['no travel', { keyTravelStep: 10, keyTraveSize: 0 }, ''],
  ['records of unknown length', { keyTravelStep: 14, keyTraveSize: 28 }, ''],
])('%s', (_name, info, bytes) => {
  const template = buildDefaultKeyTravelTemplate({ ...factory, ...info });
  expect(template.map((byte) => byte.toString(16).padStart(2, '0')).join(' ')).toBe(bytes);
});

// Halfway goes down: 2.5 gives 2. Where the limits cross, the upper one wins.
test.each([
  [2.5, 0, 10, 1, 2],
  [2.6, 0, 10, 1, 3],
  [12, 0, 10, 1, 10],
  [-3, 0, 10, 1, 0],
  [0.34, 0.1, 4, 0.01, 0.34],
  [1.2345, 0.1, 4, 0.005, 1.235],
  [5, 8, 3, 1, 3],
])('%d within %d to %d by %d is %d', (value, min, max, step, result) => expect(snap(value, min, max, step)).toBe(result));
