/*
 * Compares the byte and text helpers with fixed results, computed while the table is built.
 */
import { expect, it } from 'vitest';
import {
  calcByteLH,
  combineHighLowBytes,
  formatToHex,
  highLowToDecimal,
  parseBinaryRows,
  reverseFromBytes,
  splitHighLowBytes,
  tenToBin,
} from '.';

// Texts are summed as hexadecimal, 0x12 + 0x38 = 0x4a, and only the empty list answers with "0x".
it.each<[unknown, unknown]>([
  [splitHighLowBytes(0), ['0x00', '0x00']],
  [splitHighLowBytes(0x1234), ['0x34', '0x12']],
  [highLowToDecimal(0x12, 0x34), 0x1234],
  [combineHighLowBytes(0x34, 0x12), 0x1234],
  [formatToHex(10), '0x0a'],
  [tenToBin(5), '00000101'],
  [parseBinaryRows('10100101'), [5, 10]],
  [reverseFromBytes(0x01, 0x80), '1000000000000001'],
  [calcByteLH(['12', '38']), ['4a', '00']],
  [calcByteLH([]), ['0x00', '0x00']],
])('%j is %j', (result, expected) => expect(result).toEqual(expected));
