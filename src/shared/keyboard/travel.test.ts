/*
 * Checks the packing of key travel records and the arithmetic around them, with bytes written as
 * hex so that flags and types sharing a word with a length stay visible. One factory record is the
 * base: it is built from defaults, then read and changed inside a longer area. The presets start
 * from the same defaults, so values that a preset leaves alone can be told from those it sets.
 */
import { describe, expect, it, test } from 'vitest';
import {
  buildDefaultKeyTravelTemplate,
  type KeyTravel,
  performanceModes,
  snap,
  snapTravel,
  toMillimetres,
  toSteps,
  travelLimits,
  travelOf,
  travelsOf,
  withSwitchTypesOf,
  withTravel,
} from './travel';
import { applyPreset, CurrentPresetType } from './travelPresets';

const factory = {
  defaultPressMarker: 200,
  defaultReleaseMarker: 100,
  defaultFastTiggerEn: 1,
  defaultFastPressMarker: 30,
  defaultFastReleaseMarker: 30,
  defaultAxis: 2,
  defaultBaseDeadZone: 20,
  defaultTopDeadZone: 10,
};
const hex = (bytes: readonly number[]) => bytes.map((byte) => byte.toString(16).padStart(2, '0')).join(' ');
/**
 * Words stand low byte first: 200 is c8 00, rapid press 30 with flag bit 14 is 1e 40, and switch
 * type 2 above dead zone 20 is 14 20.
 */
const record = 'c8 00 64 00 1e 40 1e 00 14 20 0a 00';

it.each([
  ['long records', { keyTravelStep: 12, keyTraveSize: 24 }, `${record} ${record}`],
  ['short records', { keyTravelStep: 10, keyTraveSize: 10 }, record.slice(0, -6)],
  [
    'rapid trigger off',
    { keyTravelStep: 10, keyTraveSize: 10, defaultFastTiggerEn: 0, defaultFastPressMarker: 0x401e },
    record.slice(0, -6).replace('1e 40', '1e 00'),
  ],
  ['no travel', { keyTravelStep: 10, keyTraveSize: 0 }, ''],
  ['records of unknown length', { keyTravelStep: 14, keyTraveSize: 28 }, ''],
])('%s', (_name, info, bytes) => {
  // The case with rapid trigger off has the flag already set in 0x401e, so the template must clear
  // it. 14 bytes exceed the longest known record and give an empty area.
  const template = buildDefaultKeyTravelTemplate({ ...factory, ...info });
  expect(hex(template)).toBe(bytes);
});

// Halfway goes down: 2.5 gives 2, but 2.6 gives 3. When the limits cross, as 8 and 3 do, the upper
// one wins.
test.each([
  [2.5, 0, 10, 1, 2],
  [2.6, 0, 10, 1, 3],
  [12, 0, 10, 1, 10],
  [-3, 0, 10, 1, 0],
  [0.34, 0.1, 4, 0.01, 0.34],
  [1.2345, 0.1, 4, 0.005, 1.235],
  [5, 8, 3, 1, 3],
  [1.25, 0.02, 4, 0.02, 1.24],
])(
  '%d within %d to %d by %d is %d',
  (value, min, max, step, result) => expect(snap(value, min, max, step)).toBe(result),
);

const bytesOf = (text: string) => text.split(' ').map((byte) => parseInt(byte, 16));
/**
 * The second record sets bit 13 in both rapid words: reading drops it from rapid press, 0x6064 to
 * 100, but keeps it in rapid release, 0x2064 or 8292.
 */
const long = bytesOf(`${record} 2c 01 2c 01 64 60 64 20 64 30 00 00`);

describe('travel records', () => {
  test('are read with their flags apart', () => {
    expect(travelsOf(long, 12)).toEqual([
      {
        press: 200,
        release: 100,
        isRapidTrigger: true,
        rapidPress: 30,
        rapidRelease: 30,
        bottomDeadZone: 20,
        topDeadZone: 10,
        switchType: 2,
      },
      {
        press: 300,
        release: 300,
        isRapidTrigger: true,
        rapidPress: 100,
        rapidRelease: 8292,
        bottomDeadZone: 100,
        topDeadZone: 0,
        switchType: 3,
      },
    ]);
    expect([travelOf(long, 2, 12), travelOf([], 0, 12), travelOf(long, 0, 0), travelOf(long, -1, 12)])
      .toEqual([undefined, undefined, undefined, undefined]);
  });

  test.each<[string, Partial<KeyTravel>, boolean, string]>([
    ['press, as far as the dead zone', { press: 1500 }, false, '7c 01 64 00 1e 40 1e 00 14 20 0a 00'],
    ['rapid press', { rapidPress: 50 }, false, 'c8 00 64 00 32 40 1e 00 14 20 0a 00'],
    ['rapid press, coupled', { rapidPress: 50 }, true, 'c8 00 64 00 32 40 32 00 14 20 0a 00'],
    ['rapid release, coupled', { rapidRelease: 50 }, true, 'c8 00 64 00 32 40 32 00 14 20 0a 00'],
    ['rapid trigger off', { isRapidTrigger: false }, false, 'c8 00 64 00 1e 00 1e 00 14 20 0a 00'],
    ['a dead zone takes its room', { bottomDeadZone: 300 }, false, '64 00 64 00 1e 40 1e 00 2c 21 0a 00'],
    ['switch type', { switchType: 17 }, false, 'c8 00 64 00 1e 40 1e 00 14 10 0a 00'],
    ['too much for its bits', { rapidPress: 99_999, topDeadZone: -1 }, false, 'c8 00 64 00 ff 7f 1e 00 14 20 00 00'],
  ])('%s', (_name, values, isCoupled, expected) => {
    // Slot 7 doesn't exist and is skipped. With a maximum of 400, a dead zone of 20 holds press at
    // 380, 7c 01, and one of 300 pulls it down to 100.
    const changed = withTravel(long, [0, 7], 12, values, { isCoupled, setPrMax: 400 });
    expect([hex(changed.slice(0, 12)), changed.slice(12)]).toEqual([expected, long.slice(12)]);
  });

  test('short records have no top dead zone to change', () => {
    const short = bytesOf(record.slice(0, -6));
    expect(withTravel([...short, ...short], [0], 10, { topDeadZone: 5 })).toEqual([...short, ...short]);
  });

  test('switch types move from one area to another without anything else', () => {
    // The source has one record, with type 5 and other dead zone bits in byte 9. Only the type
    // crosses over, so 0x51 there gives 0x50 here, and the second record stays.
    expect(withSwitchTypesOf(long, long.with(9, 0x51).slice(0, 12), 12)).toEqual(long.with(9, 0x50));
  });

  test('a coarser precision moves all values but flags, types and an empty dead zone', () => {
    const keyboard = { keyTravelStep: 12, keyStepMarker: 0.001, setPrMax: 4000 };
    // At 0.005 mm, 1234 steps become 1235 and 0 is lifted to 5, the grid's lowest point. In 0x800c
    // only the low 14 bits move, to 10, and bit 15 stays.
    const held = bytesOf('d2 04 00 00 0d 40 0c 80 00 30 07 00 b0 04 4c 04 64 00 64 00 07 20 07 00');
    expect(hex(snapTravel(held, 0.005, keyboard)))
      .toBe('d3 04 05 00 0f 40 0a 80 00 30 07 00 b0 04 4c 04 64 00 64 00 05 20 07 00');
  });
});

test.each([[1.5, 0.001, 1500], [1.234, 0.01, 123], [0.145, 0.01, 15], [1, 0, 0]])(
  '%d mm in steps of %d: %d',
  (mm, unit, steps) => {
    expect(toSteps(mm, unit)).toBe(steps);
    // Rounding to steps loses up to half a step, so the way back is only near: 0.145 returns as
    // 0.15.
    if (unit) expect(toMillimetres(steps, unit)).toBeCloseTo(mm, 1);
  },
);

test.each([[0.001, [3, 2, 1, 0]], [0.005, [2, 1, 0]], [0.01, [1, 0]], [0, []]])(
  'precisions in steps of %d: %j',
  (unit, values) => {
    // The modes run from coarse to fine, which the numbering needs for 0 to be the finest.
    const modes = [0.02, 0.01, 0.005, 0.001].map((step) => ({ step }));
    expect(performanceModes(modes, unit).map(({ value }) => value)).toEqual(values);
  },
);

test('limits: rapid trigger counts its smallest value in steps of its precision', () => {
  const info = {
    keyStepMarker: 0.001,
    setPrMin: 100,
    setPrMax: 3400,
    setBaseDeadZoneMax: 1000,
    setFastPrMin: 1,
    setFastPrMax: 2500,
  };
  expect(travelLimits(info, 0.005)).toEqual({
    prMin: 0.1,
    prMax: 3.4,
    baseDeadZoneMax: 1,
    fastPrMin: 0.005,
    fastPrMax: 2.5,
  });
});

describe('presets', () => {
  const codes = ['KeyQ', 'KeyW', 'F1'];
  const info = { ...factory, keyTravelStep: 12, keyTraveSize: 48 };
  const defaultKeyTravels = buildDefaultKeyTravelTemplate(info);
  // Byte 21 is the high byte of slot 1's dead zone word, so 0x30 puts switch type 3 under KeyW
  // alone. Its key index is 3, apart from its slot.
  const context = {
    keys: codes.map((code, slot) => ({ code, index: 3 * slot })),
    defaultKeyTravels,
    keyTravelStep: 12,
    keyStepMarker: 0.001,
    keyTravels: defaultKeyTravels.with(21, 0x30),
  };
  const words = (type: CurrentPresetType, productId?: number) =>
    travelsOf(applyPreset(type, { ...context, productId }).travels, 12)
      .map(({ press, rapidPress, bottomDeadZone, switchType }) => [press, rapidPress, bottomDeadZone, switchType]);

  test("give each key its group's values under its own switch type", () => {
    expect(words(CurrentPresetType.BALANCE)).toEqual(
      [1000, 1000, 1000, 1000].map((press, slot) => [press, 100, 100, slot === 1 ? 3 : 2]),
    );
    expect(words(CurrentPresetType.GAME)).toEqual([
      [1000, 100, 100, 2],
      [1000, 10, 100, 3],
      [1500, 100, 100, 2],
      [1500, 100, 100, 2],
    ]);
    expect([undefined, 12819].map((id) => words(CurrentPresetType.LIMIT, id)[1])).toEqual([
      [500, 5, 50, 3],
      [500, 10, 50, 3],
    ]);
    expect(words(CurrentPresetType.CUSTOM)).toEqual([]);
  });

  test('highlight the keys that the board has, and leave release and top dead zone alone', () => {
    const { travels, selectedKeys } = applyPreset(CurrentPresetType.GAME, context);
    // Highlights go by key index, records by slot: KeyW is 3 here and 1 below.
    expect(selectedKeys).toEqual({ 0: true, 3: true });
    expect(travelOf(travels, 1, 12)).toMatchObject({
      release: 100,
      topDeadZone: 10,
      isRapidTrigger: true,
      rapidRelease: 10,
    });
  });
});
