/*
 * Runs the layout resolution on real models with small factory tables made by hand. A table is a
 * flat list of bytes with three to a slot, so the expected indices are multiples of three. The
 * tests go from the geometry of the boards to the finding of slots, the reuse of key records and
 * the choice between the main and ISO variants.
 */
import { describe, expect, it } from 'vitest';
import { type CodeName, codeValues } from '@shared/keyboard';
import { toByte } from '@shared/protocol';
import {
  type KeyboardLayoutConfig,
  type LayoutKey,
  applyLayoutIndices,
  computeKeyIndicesFromDefaultKeyRect,
  deviceConfigManager,
  getResolvedKeyboardLayoutFlat,
  hasK45InDefaultKeyRect,
  resolveKeyboardLayoutConfig,
  resolveMusicLayout,
} from '.';

/**
 * Each name adds three bytes: in slots('Escape', 'F1') Escape begins at 0 and F1 at 3.
 */
const slots = (...names: CodeName[]) => names.flatMap((name) => codeValues[name].map(toByte));
const indexOf = (keys: readonly LayoutKey[], code: CodeName) => keys.find((key) => key.code === code)?.index;

/**
 * The smaller of the shared width and the shared height, which is positive only when the keys meet
 * in both directions. Caps in one row at 0.5 and 4.07, each 3.35 wide, give 3.85 - 4.07 = -0.22, a
 * gap.
 */
const overlap = (a: LayoutKey, b: LayoutKey) =>
  Math.min(
    Math.min(a.left + a.width, b.left + b.width) - Math.max(a.left, b.left),
    Math.min(a.top + a.height, b.top + b.height) - Math.max(a.top, b.top),
  );

describe('the board of', () => {
  const iso = slots('K45');
  it.each([
    [12700, [], 87, []],
    [12924, [], 87, []],
    [12924, iso, 87, []],
    [12913, [], 80, []],
    [12737, [], 68, ['AltRight WakeUp']],
    [12737, iso, 69, ['AltRight WakeUp']],
  ])('%i (factory table %j) has its %i keys side by side', (productId, rect, count, overlapping) => {
    const keys = getResolvedKeyboardLayoutFlat(productId, rect);
    const { width, height } = deviceConfigManager.getConfig(productId)!.layout!.keyboard!;
    // A sixteenth of a rem is one pixel at the usual root font size of 16, and an overlap up to
    // that is tolerated.
    const pixel = 1 / 16;
    // Comparing a key only with those after it takes each pair once and no key with itself.
    const pairs = keys.flatMap((a, i) =>
      keys.slice(i + 1).filter((b) => overlap(a, b) > pixel)
        .map((b) => `${a.code} ${b.code}`)
    );
    expect(keys).toHaveLength(count);
    expect(pairs).toEqual(overlapping);
    // parseFloat drops the unit, so "67rem" is compared as 67.
    expect(Math.max(...keys.map((key) => key.left + key.width))).toBeLessThan(parseFloat(width));
    expect(Math.max(...keys.map((key) => key.top + key.height))).toBeLessThan(parseFloat(height));
  });
});

it('draws the ISO board with its own legends, and only for a key in a slot of the factory table', () => {
  // K45 selects the ISO rows, and K42 in the second slot gives the key without a code its index of
  // 3.
  const keys = getResolvedKeyboardLayoutFlat(12737, slots('KeyZ', 'K42', 'K45'));
  const nameless = keys.find((key) => !key.code);
  expect(nameless).toMatchObject({ key: ['Ç', '}'], index: 3 });
  expect(keys.some((key) => key.code === 'Backslash')).toBe(false);
  // The bytes are there but begin at 1, between two slots, so they must not count as a match.
  expect(hasK45InDefaultKeyRect([0, ...slots('K45'), 0, 0])).toBe(false);
});

it('finds the slots in a factory table of any order', () => {
  // Escape stands at 6 and again at 12, and the first one wins. KeyC has no slot and so gets no
  // index.
  const rect = slots('KeyB', 'App', 'Escape', 'KeyA', 'Escape');
  const keys = getResolvedKeyboardLayoutFlat(12913, rect);
  expect(indexOf(keys, 'Escape')).toBe(6);
  expect(indexOf(keys, 'KeyA')).toBe(9);
  expect(indexOf(keys, 'KeyC')).toBeUndefined();
  expect(indexOf(keys, 'WakeUp'), 'the key with the Fn legend has the menu action').toBe(3);
});

it('keeps the record of each key whose slot did not move', () => {
  const rows = deviceConfigManager.getConfig(12924)!.layout!.keyboard!.layout;
  // The indices are computed over the whole board but applied to its top row alone.
  const keys = (rect: number[]) => applyLayoutIndices(rows[0], computeKeyIndicesFromDefaultKeyRect(rect, rows));
  const [escape, f1, f2] = keys(slots('Escape', 'F1'));
  const [sameEscape, movedF1, sameF2] = keys(slots('Escape', 'F5', 'F1'));
  expect([sameEscape, sameF2]).toEqual([escape, f2]);
  // Identity matters here, not just equal content: a fresh but equal record would have the cap
  // redrawn.
  expect(sameEscape).toBe(escape);
  expect(sameF2).toBe(f2);
  // F5 takes the second slot in the second table and pushes F1 from 3 to 6.
  expect([f1.index, movedF1.index]).toEqual([3, 6]);
});

it('falls back among the variants that a model offers', () => {
  const keyboard = deviceConfigManager.getConfig(12700)!.layout!.keyboard!;
  const empty: KeyboardLayoutConfig = { ...keyboard, layout: [] };
  const [music, music_UK] = [[['KeyA' as const]], [['KeyB' as const]]];
  const iso = slots('K45');
  // The ISO board is wanted and present but has no rows, so the main one is used.
  expect(resolveKeyboardLayoutConfig({ keyboard, keyboard_UK: empty }, iso)).toBe(keyboard);
  // The music grid follows the mere presence of keyboard_UK, even with its rows empty.
  expect(resolveMusicLayout({ keyboard, keyboard_UK: empty, music, music_UK }, iso)).toBe(music_UK);
  // With no ISO keyboard on offer, music_UK is ignored despite K45 in the table.
  expect(resolveMusicLayout({ keyboard, music, music_UK }, iso)).toBe(music);
  // An ISO board alone is not enough: without a main keyboard nothing is resolved.
  expect(resolveKeyboardLayoutConfig({ keyboard_UK: keyboard }, iso)).toBeUndefined();
  // Empty main rows give way to layout_UK even when the table has no K45.
  expect(resolveKeyboardLayoutConfig({ keyboard: { ...empty, layout_UK: keyboard.layout } }, [])?.layout)
    .toBe(keyboard.layout);
});
