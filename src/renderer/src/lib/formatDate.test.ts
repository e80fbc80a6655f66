/*
 * Checks days shown and non-dates left empty.
 */
import { expect, test } from 'vitest';
import { formatDate } from './formatDate';

// Months count from 0: 8 is September.
test.each([[0, ''], ['soon', ''], [{ toString: 1 }, ''], [new Date(2001, 8, 9).getTime(), '2001年9月9日']])(
  '%j is "%s"',
  (time, shown) => {
    expect(formatDate(time)).toBe(shown);
  },
);
