/*
 * Checks the conversions between hex colours and HSV: 5000 colours at a fixed step must survive
 * the round trip exactly, while an orange, a grey and hue 360 are checked singly.
 */
import { expect, test } from 'vitest';
import { hexToHsv, hsvToHex } from './hsv';

test('every colour comes back as it was; greys keep the hue that was chosen before', () => {
  const some = Array.from({ length: 5000 }, (_, at) => `#${((at * 3359) % 0x1000000).toString(16).padStart(6, '0')}`);
  expect(some.filter((colour) => hsvToHex(hexToHsv(colour)) !== colour)).toEqual([]);
  expect(hexToHsv('#ff8000')).toEqual({ hue: expect.closeTo(30.1, 1), saturation: 1, value: 1 });
  expect(hexToHsv('#808080', 200).hue).toBe(200);
  expect(hsvToHex({ hue: 360, saturation: 1, value: 1 })).toBe('#ff0000');
});
