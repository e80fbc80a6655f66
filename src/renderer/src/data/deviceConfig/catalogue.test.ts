/*
 * Checks the registered models against each other and against the shared key tables. The tests
 * read the real entries through the public lookups instead of using fixtures, so a new model or a
 * changed table can call for new expected numbers here. The first tests cover the receiver and the
 * feature lookups, and the later ones the consistency of actions, light effects and music grids.
 */
import { describe, expect, it } from 'vitest';
import { allkeys, codeValues } from '@shared/keyboard';
import { GamingKeyboard2 } from '@shared/protocol';
import {
  deviceConfigList,
  deviceConfigManager as catalogue,
  getDataLength,
  getDeviceProtocol,
  getIs8kKeyboard,
  isDonglePid,
} from '.';

const RECEIVER = 49271;

it('talks to the receiver in its own length, though it is no keyboard', () => {
  expect(catalogue.getConfig(RECEIVER)).toBeUndefined();
  expect(catalogue.getProtocol(RECEIVER)).toBe(GamingKeyboard2);
  // The receiver brings its own 31. 12924 states the default of 63, the unknown id 1 falls back to
  // it, and 0 counts as no id, so the manager is not asked at all.
  expect([RECEIVER, 12924, 1, 0].map((productId) => getDataLength({ productId }))).toEqual([31, 63, 63, 63]);
  expect(getDeviceProtocol({})).toBe(GamingKeyboard2);
  expect([RECEIVER, 12913, 0, undefined].map(isDonglePid)).toEqual([true, false, false, false]);
});

it('looks for the receiver last, which is no keyboard', () => {
  const models = deviceConfigList.map(({ identity }) => identity.productId);
  expect(models.indexOf(RECEIVER)).toBe(models.length - 1);
  // The manager's map is filled from the keyboards alone, so it is one short of the list. Two
  // keyboards with the same product id would share one place in the map and fail here too.
  expect(catalogue.getAllDevices()).toHaveLength(models.length - 1);
});

it.each([
  [12913, { onboard: true, advanced: true, axis: true, is8k: true }],
  [12700, { onboard: false, advanced: false, axis: true, is8k: false }],
  [12737, { onboard: false, advanced: true, axis: false, is8k: false }],
  [12924, { onboard: false, advanced: true, axis: true, is8k: false }],
  [RECEIVER, { onboard: false, advanced: false, axis: false, is8k: false }],
])('knows what %i can do', (productId, expected) => {
  expect({
    onboard: catalogue.hasFeature(productId, 'supportOnboard'),
    advanced: catalogue.hasFeature(productId, 'supportAdvancedKey'),
    axis: catalogue.hasAxisTypeList(productId),
    is8k: getIs8kKeyboard({ productId }),
  }).toEqual(expected);
  // The type is a text such as 'magneticAxis', and hasFeature accepts nothing but a strict true.
  expect(catalogue.hasFeature(productId, 'keyboardType')).toBe(false);
});

describe('tables', () => {
  it('name no two actions alike, and no legend without its action', () => {
    // Joined into one lower-case text, the same bytes compare equal however their letters are
    // written.
    const actions = Object.values(codeValues).map((bytes) => bytes.join().toLowerCase());
    // Keeps just the repeats of an action, so a failure prints the duplicates themselves.
    expect(actions.filter((action, at) => actions.indexOf(action) !== at)).toEqual([]);
    expect(Object.values(allkeys).filter((key) => !key || !(key.code in codeValues))).toEqual([]);
  });

  it('list the back light effects in the order of their buttons', () => {
    const values = (productId: number) =>
      catalogue.getConfig(productId)!.lighting!.effects.backLightEffect.map(({ value }) => value);
    // The order in the list counts, not the size of the value: 12737 has its own effects 19 and 20
    // ahead of custom (17) and off (18).
    const common = Array.from({ length: 17 }, (_, i) => i);
    expect(values(12913)).toEqual([...common, 17, 18]);
    expect(values(12924)).toEqual([...common, 17, 18]);
    expect(values(12737)).toEqual([...common, 19, 20, 17, 18]);
  });

  it('have each drawn key on the music grid wherever there is a music tab', () => {
    // getConfig knows no receiver, and the empty array makes flatMap drop it.
    const entries = deviceConfigList.flatMap(({ identity }) => catalogue.getConfig(identity.productId) ?? []);
    const withMusic = entries.filter(({ lighting }) => lighting?.tabList.some(({ value }) => value === 3));
    // Without this, the check below would pass on an empty list if the music tab's value changed.
    expect(withMusic.length).toBeGreaterThan(1);
    // Only the main layout and the main grid are compared, not the ISO variants. A model with a
    // music tab but no grid reports all its keys as missing.
    const missing = withMusic.flatMap(({ layout: { keyboard, music } }) =>
      keyboard!.layout.flat().filter(({ code }) => !music?.flat().includes(code!))
    );
    expect(missing).toEqual([]);
  });

  it.each([
    [12913, 81, 10],
    [12924, 87, 11],
    [12700, 87, 14],
  ])('place the keys of %i on the music grid', (productId, count, fnColumn) => {
    const grid = catalogue.getConfig(productId)!.layout!.music!;
    // A run that passes the last column would lengthen its row and show up here.
    expect(grid.map((row) => row.length)).toEqual([19, 19, 19, 19, 19, 19]);
    const names = grid.flat().filter((name) => name && name in codeValues);
    // The set counts a name once even if it fills several cells.
    expect(new Set(names).size).toBe(count);
    expect(grid[5].indexOf('WakeUp')).toBe(fnColumn);
  });
});
