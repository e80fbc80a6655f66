import { beforeEach, describe, expect, it, test, vi } from 'vitest';
import { GamingKeyboard2 } from '@shared/protocol';
import type { IHIDDevice } from '@/apis/hid';
import { chunksOf, type DeviceInfoData, decodeDeviceInfo, fetchDeviceInfoData, getLightRect, getSNCode } from '.';

beforeEach(() => {
  for (const level of ['warn', 'error'] as const) vi.spyOn(console, level).mockImplementation(() => {});
});

const block = (bytes: Record<number, number>) => Array.from({ length: 64 }, (_, at) => bytes[at] ?? 0);

test.each<[string, Record<number, number>, Partial<DeviceInfoData>]>([
  ['all zero', {}, {
    valid_data: true, version: '1.0', lightRankMax: 4, speedRankMax: 4, keyTravelStep: 10, keyTraveSize: 0,
    lightDataLength: 64, keyStepMarker: 0, _productId: 0,
  }],
  ['sizes', { 0: 1, 2: 0x7c, 3: 0x32, 4: 87, 5: 16, 6: 87, 7: 80, 8: 4, 44: 12, 47: 0x46, 48: 4, 49: 104, 50: 1 }, {
    valid_data: false, _productId: 12924, key_rect_size: 261, hong_space_size: 4096, keySize: 87, keyTraveSize: 960,
    advancedKeyStorageAreasSize: 256, lightDataLength: 70, customLightDataLength: 4, fourLightDataLength: 360,
  }],
  ['short travel records', { 7: 80, 44: 0 }, { keyTraveSize: 800 }],
  ['steps of 0.01 mm', { 16: 0x0a }, { keyStepMarker: 0.1 }],
  ['steps of 0.001 mm', { 16: 0x85 }, { keyStepMarker: 0.005 }],
  ['version', { 10: 5, 11: 10 }, { version: 'a.05' }],
  ['version without a minor part', { 11: 2 }, { version: '2.00' }],
  ['limits', { 17: 0x90, 18: 1, 23: 0xfa, 24: 2, 41: 20, 43: 2, 45: 10 }, {
    keyMaxMarker: 400, setFastPrMax: 762, defaultBaseDeadZone: 20, defaultAxis: 2, defaultTopDeadZone: 10,
  }],
])('the description of a keyboard: %s', (_name, bytes, info) => {
  expect(decodeDeviceInfo(block(bytes))).toMatchObject(info);
});

test.each([
  [0, 63, []],
  [56, 63, [[0, 56]]],
  [57, 63, [[0, 56], [56, 57]]],
  [50, 31, [[0, 24], [24, 48], [48, 50]]],
])('%i bytes travel in reports of %i as %j', (size, dataLength, chunks) => {
  expect(chunksOf(size, dataLength)).toEqual(chunks);
});

/** Answers each read with the low byte of its address, unless `answer` says otherwise. */
function device(dataLength: number, answer: (address: number, attempt: number) => number | Error = () => 0x55) {
  const asked: number[] = [];
  const sendDataAndWaitResponse = async ([command, low, high, length]: number[]) => {
    const address = high * 256 + low;
    asked.push(address);
    const result = answer(address, asked.filter((other) => other === address).length);
    if (result instanceof Error) throw result;
    return [6, command, low, high, length, 0, 0, result, ...new Array<number>(length).fill(low || 1)];
  };
  return {
    asked,
    keyboard: {
      getDataLength: () => dataLength, getProtocol: () => GamingKeyboard2, getDeviceInfo: () => undefined,
      sendDataAndWaitResponse,
    } as unknown as IHIDDevice,
  };
}

describe('a keyboard that refuses a part of its description', () => {
  it.each([
    ['once', 63, 0, 1, 'told'],
    ['always, in the sizes', 31, 24, Infinity, 'failed'],
    ['always, behind everything that is used', 63, 56, Infinity, 'told'],
  ])('%s', async (_name, dataLength, refused, times, outcome) => {
    const { keyboard } = device(dataLength, (at, attempt) => (at === refused && attempt <= times ? 0x0f : 0x55));
    expect(await fetchDeviceInfoData(keyboard).then(() => 'told', () => 'failed')).toBe(outcome);
  });

  it('has no serial number when it will not tell it', async () => {
    const { keyboard } = device(63, (address) => (address === 0 ? 0x0f : 0x55));
    expect((await getSNCode(keyboard)).slice(0, 6)).toEqual([0, 0, 0, 0, 0, 0]);
  });
});

describe('the light matrix', () => {
  const sizes = { deviceType: 4, fourLightDataLength: 104, key_rect_size: 261 };
  const silence = new Error('timeout');

  it('is asked for up to three times, and a refused part stays dark', async () => {
    const { keyboard, asked } = device(63, (at, attempt) => (at === 56 && attempt < 3 ? silence : at === 112 ? 0x0f : 0x55));
    const { bytes } = await getLightRect(keyboard, { deviceInfoSnapshot: sizes });
    expect(asked).toEqual([0, 56, 56, 56, 112, 168, 224, 280]);
    expect([bytes.length, bytes[55], bytes[56], bytes[112], bytes[311]]).toEqual([312, 1, 56, 0, 24]);
  });

  it('fails after three silences, and is not asked for beyond the keyboard\'s addresses', async () => {
    const { keyboard, asked } = device(63, () => silence);
    await expect(getLightRect(keyboard, { deviceInfoSnapshot: sizes })).rejects.toBe(silence);
    const tooLong = { deviceInfoSnapshot: { ...sizes, fourLightDataLength: 65_535 } };
    await expect(getLightRect(keyboard, tooLong)).rejects.toThrow('beyond');
    expect(asked).toEqual([0, 0, 0]);
  });
});
