/*
 * Compares built packets with their wire bytes as hex text, and feeds hand-made answers to the
 * parser and the answer filter.
 */
import { describe, expect, it } from 'vitest';
import { GamingKeyboard2, answerFilter, buildPacket, parseResponse } from '.';

describe('buildPacket', () => {
  // The fifth and sixth bytes are the sum of the others, low byte first: 0x15 + 4 + 4 × 255 is
  // 1045, or 0x415, hence 15 04.
  it.each([
    ['a read of 56 bytes', buildPacket(GamingKeyboard2.getDeviceMessage, [], [0, 0], 56), '12 00 00 38 4a 00 00'],
    ['the last read of the key travel area', buildPacket(0x38, [], ['0xf0', '0x03'], 0x24), '38 f0 03 24 4f 01 00'],
    ['a write whose sum passes 255', buildPacket(0x15, [255, 255, 255, 255]), '15 00 00 04 15 04 00 ff ff ff ff'],
    ['texts with and without prefix', buildPacket('0x1D', ['ff', 16], ['0x38', '0x00']), '1d 38 00 02 66 01 00 ff 10'],
  ])('lays out %s', (_, packet, wire) => {
    expect(packet.map((byte) => byte.toString(16).padStart(2, '0')).join(' ')).toBe(wire);
  });
});

describe('parseResponse', () => {
  // Past the eighth byte each byte holds its own index, so the payload starts with 8.
  const answer = (length: number, result: number) =>
    Uint8Array.from({ length }, (_, i) => [6, 0x16, 0x38, 0x01, 56, 9, 9, result][i] ?? i);

  // The payload follows the report's real size, not the 56 it claims: 32 bytes less 8 leave 24.
  it.each([
    [64, 0x55, true, 'Success', 56],
    [32, 0x55, true, 'Success', 24],
    [64, 0x0f, false, 'Fail', 56],
    [64, 0x00, false, 'Unknown', 56],
    [5, 0x55, false, 'Unknown', 0],
  ])('reads %i bytes with result %i', (length, code, success, message, dataLength) => {
    const parsed = parseResponse(answer(length, code));
    expect(parsed).toMatchObject({ commandId: 0x16, addr16: { value: 0x138 }, result: { success, message } });
    expect(parsed.data).toHaveLength(dataLength);
  });

  it('reads a view into a larger buffer from its own start', () => {
    const buffer = new Uint8Array([0, 0, 0, ...answer(64, 0x55)]).buffer;
    expect(parseResponse(new DataView(buffer, 3)).data[0]).toBe(8);
  });
});

it('tells the answer of one chunk from that of the next', () => {
  // The next chunk starts at 0x38 + 56 = 0x70, so the address alone tells them apart.
  const isAnswer = answerFilter(buildPacket(0x16, [], [0x38, 0], 56));
  const report = (...bytes: number[]) => new DataView(Uint8Array.from(bytes).buffer);
  expect(isAnswer(report(6, 0x16, 0x38, 0))).toBe(true);
  expect(isAnswer(report(6, 0x16, 0x70, 0))).toBe(false);
});
