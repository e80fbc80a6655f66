/*
 * Checks which keyboards offer the calibration and follows one run through all four colours to the
 * correction that is sent.
 */
import { expect, test } from 'vitest';
import { hasColourCalibration } from './models';
import { advance, correction, shownColour, startRun, withChoice, withoutCorrections, withValue } from './run';

// Versions compare as text: "1.2a" passes because "a" sorts after "1", while "1.1f" already fails
// at its third character.
test.each([
  [12819, '1.0', true],
  [12753, '1.21', false],
  [12753, '1.22', true],
  [12797, '1.2a', true],
  [12753, '2.00', true],
  [12753, '1.1f', false],
  [12753, '1.0', false],
  [12924, '9.00', false],
  [0, '', false],
])('product %i with firmware "%s" can be calibrated: %s', (_productId, version, can) => {
  expect(hasColourCalibration({ _productId, version })).toBe(can);
});

test('the keyboard gets the mean of what was found for each channel', () => {
  const white = withValue(withChoice(withoutCorrections(startRun()), 2), 2, 201);
  expect(shownColour(white)).toEqual([1, 255, 255, 201]);
  const cyan = advance(advance(white));
  const corrected = withValue(withValue(withoutCorrections(cyan), 1, 201), 2, 101);
  expect(shownColour(corrected)).toEqual([1, 0, 201, 101]);
  // No longer chosen, but lowered all the same.
  const purple = advance(withChoice(withChoice(corrected, 1), 1));
  expect(shownColour(purple)).toEqual([1, 255, 0, 255]);
  // Green sums to 255 + 255 + 201 + 0 = 711, a third of which is 237; blue sums to 557 and is
  // rounded down to 185.
  expect(correction(advance(purple))).toEqual([0, 255, 237, 185]);
});
