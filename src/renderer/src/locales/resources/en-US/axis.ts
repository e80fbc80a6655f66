/**
 * English instructions for calibrating the keys and the notice of a running travel test.
 */
export const axis = {
  calibrationInstruction:
    'Press each key fully to the bottom and hold (a slight wiggle is fine) until the key cap turns green, then release. Repeat each key 2–3 times. Avoid excessive force.',
  travelTestInProgress: 'Travel test in progress…',
};
