/*
 * Compares versions as numbers, with empty or absent pieces as 0.
 */
import { expect, test } from 'vitest';
import { isVersionGreater } from './isVersionGreater';

// 1.5 against 1.05 is 5 against 5, so neither is newer.
test.each([
  ['1.10', '1.09', true],
  ['1.10', '1.9', true],
  ['1.5', '1.05', false],
  ['2', '1.99', true],
  ['1.0.1', '1', true],
  ['0.01', '', true],
  ['9.00', '9.00', false],
  ['1.05', '1.10', false],
  ['', '0', false],
])('"%s" is newer than "%s": %s', (a, b, newer) => expect(isVersionGreater(a, b)).toBe(newer));
