/*
 * Paints and marks lights in a small buffer and reads them back, for three layouts that differ in
 * where a light's bytes begin.
 */
import { expect, test } from 'vitest';
import { breathingLights, customColour, hexToRGB, withBreathingLights, withCustomColour } from './light';

const keys = { deviceType: 1, customLightDataLength: 4 };
const lights = { deviceType: 5, customLightDataLength: 0 };
const breathing = { deviceType: 4, customLightDataLength: 4 };
/**
 * Only light 3 gets painted: 0 is switched off, 'x-Fn' is no number and 90 lies behind the 24
 * bytes.
 */
const chosen = { 3: true, 0: false, 'x-Fn': true, 90: true };
/** The chosen light breathes, where one can. */
const buffer = Array.from({ length: 24 }, (_, at) => at + 100).with(12, 1);

test.each([
  ['#3B82F6', 59, 130, 246],
  ['3b82f6', 59, 130, 246],
  ['#fff', 255, 255, 255],
  ['', 255, 255, 255],
  ['12345g', 255, 255, 255],
])('"%s" is the colour %i, %i, %i', (text, r, g, b) => expect(hexToRGB(text)).toEqual({ r, g, b }));

// Light 3 begins at byte 3, 9 or 12, depending on the layout. In the last, a flag precedes the
// colour: painting without breathing sets it to 0, otherwise the 1 stays.
test.each([
  ['one colour a key', keys, false, buffer.toSpliced(3, 3, 1, 2, 3)],
  ['many lights', lights, false, buffer.toSpliced(9, 3, 1, 2, 3)],
  ['lights that can breathe', breathing, false, buffer.toSpliced(12, 4, 0, 1, 2, 3)],
  ['lights that do breathe', breathing, true, buffer.toSpliced(13, 3, 1, 2, 3)],
])('painting: %s', (_name, keyboard, isBreathing, expected) => {
  const painted = withCustomColour(buffer, keyboard, chosen, '#010203', isBreathing);
  expect(painted).toEqual(expected);
  expect([3, 90, undefined].map((light) => customColour(painted, keyboard, light))).toEqual([
    '#010203',
    undefined,
    undefined,
  ]);
});

test('exactly the chosen lights breathe', () => {
  const marked = withBreathingLights(buffer, breathing, { 1: true, 3: true, 5: false });
  expect(breathingLights(marked, breathing)).toEqual([1, 3]);
  // Places not divisible by 4 hold colours, which marking must leave alone.
  expect(marked.filter((_, at) => at % 4)).toEqual(buffer.filter((_, at) => at % 4));
  expect(withBreathingLights(buffer, lights, { 1: true })).toEqual(buffer);
});
