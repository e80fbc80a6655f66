/*
 * Sends values through `pack` and straight into `unpack`, as if they had crossed the socket, and
 * compares the results. Other cases look at the size of the frame and at values that must be
 * refused.
 */
import { describe, expect, test } from 'vitest';
import { pack, unpack } from './wire';

/**
 * 0 to 255, then 0 to 143: long enough to travel as raw bytes.
 */
const report = Array.from({ length: 400 }, (_, i) => i & 255);
const across = (value: unknown) => unpack(pack({ kind: 'answer', id: 1, value }));

describe('values between host and page', () => {
  test.each([
    ['missing values', { a: undefined, b: [undefined, null], c: NaN, d: -0 }],
    ['texts and records', { text: 'ünï', nested: { list: [1, 'two', true] }, $: ['undefined'] }],
    ['a long list of bytes', { path: 'a', data: report }],
    ['a long list of other numbers', [...report, 256, -1, 0.5]],
    ['typed arrays', [new Uint8Array([1, 2]), new Float32Array([0.5]), new Uint16Array([1, 60_000]).buffer]],
    ['dates, maps and sets', [new Date(5), new Map([['a', new Set([1])]]), 2n ** 70n]],
  ])('%s', (_, value) => {
    // The strict comparison tells `{ a: undefined }` from `{}` and -0 from 0.
    expect(across(value)).toStrictEqual({ kind: 'answer', id: 1, value });
  });

  test('byte lists travel as bytes', () => {
    const frame = pack({ kind: 'send', channel: 'hid:data', args: [report] });
    expect(frame).toBeInstanceOf(Uint8Array);
    // 4 bytes of length, 64 of JSON and 400 of data make 468; as JSON text the list alone would
    // exceed 1,300.
    expect(frame.length).toBeLessThan(500);
  });

  test('functions are refused, not lost', () => {
    expect(() => across({ callback: () => {} })).toThrow('could not be cloned');
  });
});
