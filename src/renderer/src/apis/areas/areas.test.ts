/*
 * Tests the reading of keyboard areas and the single commands against a fake keyboard that
 * refuses, stays silent or answers, depending on the address and the attempt. The fake records
 * each address it is asked for, so the tests can check both the bytes that come back and the order
 * of reads, repeats included. Result 0x55 stands for success and 0x0f for a refusal; a returned
 * Error is thrown like a timeout.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { IHIDDevice } from '@/apis/hid';
import { emptyDeviceInfo } from '@shared/keyboard';
import { GamingKeyboard2 } from '@shared/protocol';
import { fetchDeviceInfoData, getSNCode, readArea, syncLedColorCalibration } from '.';

beforeEach(() => {
  for (const level of ['warn', 'error'] as const) vi.spyOn(console, level).mockImplementation(() => {});
});

/** Answers each read with the low byte of its address, unless `answer` says otherwise. */
function device(dataLength: number, answer: (address: number, attempt: number) => number | Error = () => 0x55) {
  const asked: number[] = [];
  const sendDataAndWaitResponse = async ([command, low, high, length]: number[]) => {
    const address = high * 256 + low;
    asked.push(address);
    const result = answer(address, asked.filter((other) => other === address).length);
    if (result instanceof Error) throw result;
    // Eight bytes stand before the data. A low byte of 0 is filled in as 1, so that data which was
    // read differs from the zeros of a gap.
    return [6, command, low, high, length, 0, 0, result, ...new Array<number>(length).fill(low || 1)];
  };
  return {
    asked,
    keyboard: {
      getDataLength: () => dataLength,
      getProtocol: () => GamingKeyboard2,
      getDeviceInfo: () => undefined,
      sendDataAndWaitResponse,
    } as unknown as IHIDDevice,
  };
}

describe('a keyboard that refuses a part of its description', () => {
  // Reports of 63 bytes carry 56 of data, those of 31 carry 24, so each refused address is the
  // start of a chunk. A single refusal is made good by asking again; a lasting one only matters
  // within the used part.
  it.each([
    ['once', 63, 0, 1, 'told'],
    ['always, in the sizes', 31, 24, Infinity, 'failed'],
    ['always, behind everything that is used', 63, 56, Infinity, 'told'],
  ])('%s', async (_name, dataLength, refused, times, outcome) => {
    const { keyboard } = device(dataLength, (at, attempt) => (at === refused && attempt <= times ? 0x0f : 0x55));
    expect(await fetchDeviceInfoData(keyboard).then(() => 'told', () => 'failed')).toBe(outcome);
  });

  // Unlike the description, a refused serial number is no error: its bytes stay zero.
  it('has no serial number when it will not tell it', async () => {
    const { keyboard } = device(63, (address) => (address === 0 ? 0x0f : 0x55));
    expect((await getSNCode(keyboard)).slice(0, 6)).toEqual([0, 0, 0, 0, 0, 0]);
  });
});

it.each([[0x0f, 'failed'], [0x30, 'shown']])(
  'a test colour that is answered with %i is %s',
  async (result, outcome) => {
    const { keyboard } = device(63, () => result);
    expect(await syncLedColorCalibration([1, 9, 9, 9], keyboard).then(() => 'shown', () => 'failed')).toBe(outcome);
  },
);

const silence = new Error('timeout');

it('a keyboard that knows no question for a single byte goes on behind each lost answer', async () => {
  // Address 56 is silent at every odd attempt, and an address that starts no chunk is silent at
  // all times.
  const { keyboard, asked } = device(63, (at, attempt) => (at % 56 || (at && attempt % 2) ? silence : 0x55));
  for (const _ of [1, 2]) {
    await expect(getSNCode(keyboard)).rejects.toBe(silence);
    expect(await getSNCode(keyboard)).toHaveLength(64);
  }
  // By call: 0, 56, a probe, 0; then 0, 56; then 0, 56, 0; then 0, 56. The probe went unanswered,
  // so the second loss goes straight to address 0 without it.
  expect(asked).toEqual([0, 56, expect.any(Number), 0, 0, 56, 0, 56, 0, 0, 56]);
});

describe('the light matrix', () => {
  const sizes = { ...emptyDeviceInfo, deviceType: 4, fourLightDataLength: 104, key_rect_size: 261 };

  it('is asked for up to three times, and a refused part stays dark', async () => {
    const { keyboard, asked } = device(
      63,
      (at, attempt) => (at === 56 && attempt < 3 ? silence : at === 112 ? 0x0f : 0x55),
    );
    const { bytes } = await readArea('lightRectData', keyboard, sizes);
    // 312 bytes take five reads of 56 and one of 32.
    expect(asked).toEqual([0, 56, 56, 56, 112, 168, 224, 280]);
    // Byte 56 comes from the third attempt, byte 112 from the refused part, and byte 311 holds 24,
    // the low byte of address 280.
    expect([bytes.length, bytes[55], bytes[56], bytes[112], bytes[311]]).toEqual([312, 1, 56, 0, 24]);
  });

  it("fails after three silences, and is not asked for beyond the keyboard's addresses", async () => {
    const { keyboard, asked } = device(63, () => silence);
    await expect(readArea('lightRectData', keyboard, sizes)).rejects.toBe(silence);
    const tooLong = { ...sizes, fourLightDataLength: 65_535 };
    await expect(readArea('lightRectData', keyboard, tooLong)).rejects.toThrow('beyond');
    // The three reads belong to the silent case; the oversized area is rejected before anything is
    // sent.
    expect(asked).toEqual([0, 0, 0]);
  });
});
