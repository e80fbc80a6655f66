/*
 * Feeds hand-written reports through the stream reader and then through the calibration or travel
 * test decoder. Halves are joined by a state that outlives a single report, so each run needs one
 * of its own.
 */
import { describe, expect, test } from 'vitest';
import {
  createHalfPacketState,
  feedCalibrationAdc,
  feedTravelTestSample,
  isCalibrationSuccessReport,
  readAxisStream,
} from './axisStream';

/**
 * Pads with zeros up to `size`; without one the report is as long as its bytes.
 */
const report = (hex: string, size = 0) => {
  const bytes = hex.split(' ').map((byte) => parseInt(byte, 16));
  return new DataView(Uint8Array.from({ ...bytes, length: Math.max(size, bytes.length) }, (byte) => byte ?? 0).buffer);
};

/** Raw readings as "slot=value", marks as "slot!". */
function calibration(...reports: DataView[]) {
  const state = createHalfPacketState();
  return reports.flatMap(readAxisStream).flatMap((chunk) => {
    const reading = feedCalibrationAdc(state, chunk);
    const done = isCalibrationSuccessReport(chunk);
    // Compared with undefined because slot 0 is a valid mark.
    return [...(reading ? [`${reading.keyIndex}=${reading.adc}`] : []), ...(done === undefined ? [] : [`${done}!`])];
  }).join(' ');
}

describe('calibration', () => {
  // In the first case C4 carries 68 and 93 carries 19, so 19 * 128 + 68 = 2500. With halves of 6
  // bits it is 39 * 64 + 4.
  test.each([
    ['a reading in halves of 7 bits', '07 21 C4 07 21 93', '33=2500'],
    ['one in halves of 6 bits', '07 21 44 07 21 67', '33=2500'],
    ['the second half decides', '07 03 C5 07 03 81', '3=197'],
    ['slot 7, and 7 as a value', '07 07 85 07 07 81 07 02 07', '7=133'],
    ['a mark between two halves', '07 04 85 07 14 24 07 04 81', '20! 4=133'],
    ['a half of another key takes the place of the one that waits', '07 04 85 07 05 86 07 05 81', '5=134'],
    ['a single unit', '07 0C 24', '12!'],
    ['a message about a change', '07 01 10', ''],
    ['an answer', '06 21 C4 07 21 93', ''],
  ])('%s', (_name, hex, values) => {
    expect(calibration(report(hex))).toBe(values);
    expect(calibration(report(hex, 64))).toBe(values);
    // The same bytes at a length of 63 are refused as a whole.
    expect(calibration(report(hex, 63))).toBe('');
  });

  test('a full report, and halves that come in two', () => {
    // 21 units fill 63 bytes, the refused length, hence the padding to 64.
    const units = Array.from({ length: 21 }, (_, slot) => `07 ${slot.toString(16).padStart(2, '0')} 24`).join(' ');
    expect(calibration(report(units, 64)).split(' ')).toHaveLength(21);
    expect(calibration(report('07 09 85', 32), report('07 09 81', 32))).toBe('9=133');
  });
});

// 50 and 46 make 6 * 64 + 16 = 400 steps, exactly the 4 mm still accepted; 401 steps are dropped,
// and the next pair starts afresh. Bytes without the 0x40 bit give no sample.
test.each([
  [0.01, '07 21 48 07 21 43', [2]],
  [0.01, '07 21 50 07 21 46', [4]],
  [0.01, '07 21 51 07 21 46 07 21 41 07 21 40', [0.01]],
  [0.001, '07 21 60 07 21 7E', [4]],
  [0.01, '07 21 40 07 21 40', [0]],
  [0.01, '07 21 88 07 21 83 07 21 24', []],
])('travel test: in steps of %d mm, %s is %j', (step, hex, depths) => {
  const state = createHalfPacketState();
  expect(readAxisStream(report(hex, 64)).flatMap((chunk) => feedTravelTestSample(state, chunk, step) ?? []))
    .toEqual(depths.map((travelMm) => ({ keyIndex: 33, travelMm })));
});
