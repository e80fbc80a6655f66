/*
 * Decodes sparse description blocks and compares the result with the fields each row names. A row
 * sets only the bytes it is about, and the helper fills in the other bytes before
 * `decodeDeviceInfo` runs.
 */
import { expect, test } from 'vitest';
import { decodeDeviceInfo, type DeviceInfoData } from './description';

/**
 * Bytes left out are 0, which sets off the fallbacks: a zero byte 44 gives a travel step of 10, so
 * byte 7 at 80 makes 800.
 */
const block = (bytes: Record<number, number>) => Array.from({ length: 64 }, (_, at) => bytes[at] ?? 0);

// Words stand low byte first: 0x7c and 0x32 give 124 + 50 * 256 = 12924.
test.each<[string, Record<number, number>, Partial<DeviceInfoData>]>([
  [
    'all zero',
    {},
    {
      valid_data: true,
      version: '1.0',
      lightRankMax: 4,
      speedRankMax: 4,
      keyTravelStep: 10,
      keyTraveSize: 0,
      lightDataLength: 64,
      keyStepMarker: 0,
      _productId: 0,
    },
  ],
  [
    'sizes',
    { 0: 1, 2: 0x7c, 3: 0x32, 4: 87, 5: 16, 6: 87, 7: 80, 8: 4, 44: 12, 47: 0x46, 48: 4, 49: 104, 50: 1 },
    {
      valid_data: false,
      _productId: 12924,
      key_rect_size: 261,
      hong_space_size: 4096,
      keySize: 87,
      keyTraveSize: 960,
      advancedKeyStorageAreasSize: 256,
      lightDataLength: 70,
      customLightDataLength: 4,
      fourLightDataLength: 360,
    },
  ],
  ['short travel records', { 7: 80, 44: 0 }, { keyTraveSize: 800 }],
  ['steps of 0.01 mm', { 16: 0x0a }, { keyStepMarker: 0.1 }],
  ['steps of 0.001 mm', { 16: 0x85 }, { keyStepMarker: 0.005 }],
  ['version', { 10: 5, 11: 10 }, { version: 'a.05' }],
  ['version without a minor part', { 11: 2 }, { version: '2.00' }],
  [
    'limits',
    { 17: 0x90, 18: 1, 23: 0xfa, 24: 2, 41: 20, 43: 2, 45: 10 },
    { keyMaxMarker: 400, setFastPrMax: 762, defaultBaseDeadZone: 20, defaultAxis: 2, defaultTopDeadZone: 10 },
  ],
])('the description of a keyboard: %s', (_name, bytes, info) => {
  // A partial match: fields that a row doesn't list may have any value.
  expect(decodeDeviceInfo(block(bytes))).toMatchObject(info);
});
