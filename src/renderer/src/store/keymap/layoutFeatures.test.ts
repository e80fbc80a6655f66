/*
 * Runs the keymap store against virtual keyboards and checks that Swap WASD, Mac Mode, restores
 * and advanced keys leave the right bytes behind. A test plugs a keyboard in, may prepare its
 * memory or add faults, opens it, calls the store as the screen would, and then compares the
 * keyboard's memory, mostly with a snapshot from before. The helpers read the one shared
 * `keyboard`, so they answer for the keyboard that was plugged in last. The store outlives a
 * single test, which is why the shown layer is set back before each one.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { VirtualKeyboard } from '../../../../../stand-ins/keyboard';
import { connect, open, plugIn, rack } from '../../../../../tests/support/deviceLayer';
import {
  type AdvancedKey,
  type Bytes,
  type CodeName,
  decodeAdvancedKey,
  findTripleStartIndex,
  isDriverMacLayoutApplied,
  parseKeyRectToAdvancedDeviceState,
  slotFromTripletStart,
  tripletAt,
  tripletOfCode,
  withTurned,
} from '@shared/keyboard';
import { refreshAreas, useKeyboardStore } from '@/store/device';
import { edit, forgetCopies } from '@/store/edits';
import { readKeyboard } from '@/store/session';
import {
  applyBoardKeyMapping,
  applyKeyboardLayoutFeatures,
  assignTriplet,
  deleteAdvancedKey,
  releaseKeys,
  restoreAdvancedKey,
  restoreKeySlotToDefault,
  restoreLayers,
  restoreWindowsDefaultLayer,
  saveAdvancedKey,
  selectLayer,
  useChosenFunctions,
} from '.';

/**
 * Areas of the keyboard's memory. A fault takes the same number as its command when the reading of
 * that area is to fail. Two more areas are written as bare numbers below: 0x16 is the factory
 * table of the Windows layer and 0x32 that of its Fn layer.
 */
const [SETTINGS, WINDOWS, FN, MAC, MAC_FN, RECORDS] = [0x14, 0x17, 0x33, 0x26, 0x29, 0x3a];
const LAYERS = [WINDOWS, FN, MAC, MAC_FN];
const layerOf = { default: WINDOWS, fn: FN, mac: MAC, macFn: MAC_FN };

let keyboard: VirtualKeyboard;

/**
 * Spreading makes a copy, so a snapshot taken before a change does not follow the memory when it
 * is written.
 */
const memory = (area: number) => [...keyboard.memory.area(area)!];
/**
 * Looks the key up in the factory table, not in a layer, so the place stays the same however keys
 * are remapped, and it serves for all four layers. It needs a filled area 0x16: a test that
 * empties that area has to put it back before it calls this.
 */
const placeOf = (key: string) => findTripleStartIndex(memory(0x16), tripletOfCode(key)!)!;
/**
 * Judged from the keyboard's memory and not from the store, and from the two Windows layers alone;
 * the Mac layers and the settings have no say in it.
 */
const isMacImitated = () =>
  isDriverMacLayoutApplied({
    currentKeyRect: memory(WINDOWS),
    defaultKeyRect: memory(0x16),
    currentFnKeyRect: memory(FN),
    defaultFnKeyRect: memory(0x32),
  });
const slotOf = (key: string) => slotFromTripletStart(placeOf(key));
/** What keys do on a layer. */
const keysOf = (area: number, ...keys: string[]) => keys.map((key) => tripletAt(memory(area), placeOf(key)));
const doing = (...keys: string[]) => keys.map((key) => tripletOfCode(key));

/**
 * Functions, because a slot can be looked up only once a keyboard is plugged in, and there is none
 * yet when the cases are listed.
 */
const [A, D, F] = ['KeyA', 'KeyD', 'KeyF'].map((key) => () => ({ slot: slotOf(key), key }));

async function start(productId: number) {
  keyboard = plugIn({ productId });
  await open(keyboard);
}

beforeEach(() => {
  for (const level of ['log', 'info', 'warn', 'error'] as const) vi.spyOn(console, level).mockImplementation(() => {});
  // Several tests leave another layer shown, and `assignTriplet` writes to whichever layer the
  // store shows.
  useKeyboardStore.getState().setCurrentLayer('default');
});

afterEach(() => {
  // A violation that a keyboard has noted fails the test even when its own expectations were met.
  // This goes over the whole rack, since a test may plug in more than one.
  expect(rack.keyboards.flatMap(({ violations }) => violations)).toEqual([]);
  for (const one of rack.keyboards) one.unplug();
});

/** Some keyboards have no Mac layers from the factory, but another program may have filled them. */
function fillLayers() {
  for (const [area, layer, like] of [[MAC, 'default', 0x16], [MAC_FN, 'fn', 0x32]] as const) {
    const table = keyboard.memory.area(area)!;
    // Only an area that is zero throughout is filled. It gets the factory table of the Windows
    // layer of the same kind, with the Mac exchange applied.
    if (!table.some(Boolean)) table.set(withTurned(layer, memory(like), memory(0x16), { mac: true, wasd: false }));
  }
}

/**
 * Each word turns one switch over. Each switch comes twice in an order, so both end off: the first
 * order goes through WASD, both, Mac and none.
 */
const orders = ['wasd mac wasd mac', 'wasd mac mac wasd', 'mac wasd mac wasd', 'mac wasd wasd mac'];
const ownLayers = { 'all layers': LAYERS, 'the Windows layers': [WINDOWS, FN] };

test.each(
  [12700, 12737, 12913, 12924].flatMap((productId) =>
    Object.entries(ownLayers).map(([where, layers]) => [productId, where, layers] as const)
  ),
)(
  'on %i, with own keys on %s, both switches give back what they have moved, in each order',
  async (productId, _, layers) => {
    keyboard = plugIn({ productId });
    fillLayers();
    for (const layer of layers) {
      const own = ['KeyW', 'ArrowLeft', 'KeyF', 'AltRight', 'CapsLock'];
      // The function carries the layer and the key's position in the list, so that no two are
      // alike: ArrowLeft on the Fn layer gets 0x20, 0x33, 1. A key that came back to a wrong place
      // or layer would show. S and left Meta are left out, because the loop below expects their
      // usual functions.
      for (const [at, key] of own.entries()) keyboard.memory.area(layer)!.set([0x20, layer, at], placeOf(key));
    }
    await open(keyboard);
    if (productId !== 12700) {
      await saveAdvancedKey({ mode: 'socd', priority: 0, pair: [A(), D()] }, slotOf('KeyA'));
      await saveAdvancedKey({ mode: 'mt', time: 200, hold: 'AltLeft', tap: 'KeyQ' }, slotOf('AltLeft'));
    }
    // Taken after the advanced keys were saved, so their records must come back as well as the
    // tables.
    const before = [SETTINGS, RECORDS, ...LAYERS].map(memory);
    for (const order of orders) {
      const features = { wasd: false, mac: false };
      for (const feature of order.split(' ') as (keyof typeof features)[]) {
        features[feature] = !features[feature];
        await applyKeyboardLayoutFeatures({ ...features });
        const typed = doing(features.wasd ? 'ArrowDown' : 'KeyS', features.mac ? 'AltLeft' : 'MetaLeft');
        // Byte 26 of the settings tells whether the keyboard works with its Mac layers. The layer
        // in use must show both switches. The other one must follow Swap WASD, so only S is
        // compared there. With both switches on, S types the down arrow on both layers, and left
        // Meta is Alt on the one in use.
        const [inUse, other] = memory(SETTINGS)[26] ? [MAC, WINDOWS] : [WINDOWS, MAC];
        expect([keysOf(inUse, 'KeyS', 'MetaLeft'), keysOf(other, 'KeyS')]).toEqual([typed, typed.slice(0, 1)]);
      }
      // Compared after each order and not just at the end, so the next order starts from the same
      // state.
      expect([SETTINGS, RECORDS, ...LAYERS].map(memory)).toEqual(before);
    }
  },
);

test('a keyboard without a right Meta key imitates a Mac on its Windows layers, and comes back from it', async () => {
  await start(12924);
  // Older ones do not tell what their Mac layers were.
  keyboard.faults.add({ act: 'silent', command: 0x25, times: 0 });
  const before = LAYERS.map(memory);
  await applyKeyboardLayoutFeatures({ mac: true, wasd: false });
  expect(keysOf(WINDOWS, 'MetaLeft', 'AltLeft', 'AltRight')).toEqual(doing('AltLeft', 'MetaLeft', 'MetaRight'));
  // Keys on the Fn layer have functions of their own, so the expected one comes from the snapshot:
  // `before` follows the order of `LAYERS`, with the Fn layer at 1 and the Mac layers at 2 and 3.
  expect(keysOf(FN, 'AltLeft')).toEqual([tripletAt(before[1], placeOf('MetaLeft'))]);
  expect([memory(MAC), memory(MAC_FN), memory(SETTINGS)[26]]).toEqual([before[2], before[3], 0]);
  expect(isMacImitated()).toBe(true);
  await applyKeyboardLayoutFeatures({ mac: false, wasd: false });
  expect(LAYERS.map(memory)).toEqual(before);
});

test('a brightness that a hand turns while Mac Mode is being turned on stays', async () => {
  await start(12924);
  keyboard.faults.add({ act: 'delay', command: 0x25, ms: 20 });
  // Not awaited yet: the delayed answer keeps the change open while the brightness is turned. The
  // poll waits until that command is the last on the wire, so the new value arrives in the middle.
  // Settings written back whole from an earlier copy would undo it.
  const change = applyKeyboardLayoutFeatures({ mac: true });
  await expect.poll(() => keyboard.wire.log().at(-1)!.hex, { interval: 1 }).toMatch(/^0625/);
  keyboard.change(SETTINGS, [3], { offset: 2, report: true });
  await change;
  expect(memory(SETTINGS)[2]).toBe(3);
});

test('a layer of which the keyboard tells nothing holds up no other', async () => {
  keyboard = plugIn({ productId: 12924 });
  keyboard.faults.add({ act: 'silent', command: MAC_FN, times: 0 });
  // Opening may fail over the silent layer. That is not what is tested here, so the failure is
  // passed over.
  await open(keyboard).catch(() => {});
  await applyKeyboardLayoutFeatures({ mac: false, wasd: true });
  expect([WINDOWS, MAC].map((layer) => keysOf(layer, 'KeyW'))).toEqual([doing('ArrowUp'), doing('ArrowUp')]);
});

test.each(['mac', 'macFn'] as const)('keys that were set on %s are in use again when Mac mode is', async (layer) => {
  await start(12924);
  await selectLayer(layer);
  await assignTriplet(placeOf('F5'), [0x10, 0, 0x4a], { text: 'toast.keyUpdated' });
  // Taken with the layer selected and F5 already set. Mac Mode going off and on again must
  // therefore bring back the settings too, and not only the tables.
  const before = [SETTINGS, ...LAYERS].map(memory);
  for (const mac of [false, true]) await applyKeyboardLayoutFeatures({ mac, wasd: false });
  expect([SETTINGS, ...LAYERS].map(memory)).toEqual(before);
});

// The two cases differ in what is read before the switches are turned: by `readKeyboard`, or by a
// refresh of the one area `currentFunctionalAreaData`. The outcome must not depend on it.
test.each<[string, () => Promise<unknown>]>([
  ['', readKeyboard],
  [' and was just plugged in', () => refreshAreas(['currentFunctionalAreaData'])],
])('one that has the key%s works with its Mac layers; swapped keys are so on every layer', async (_, read) => {
  keyboard = plugIn({ productId: 12700 });
  await connect(keyboard);
  await read();
  const fn = memory(0x32);
  const fnOf = (key: string) => tripletAt(fn, placeOf(key));
  await applyKeyboardLayoutFeatures({ mac: true, wasd: true });
  expect([memory(SETTINGS)[14], memory(SETTINGS)[26]]).toEqual([1, 1]);
  const modifiers = ['MetaLeft', 'AltLeft', 'MetaRight', 'AltRight'];
  // Here the Mac layers carry the exchange of Meta and Alt, so the modifiers of the Windows layer
  // keep their own functions. Swap WASD has to reach both.
  expect(keysOf(WINDOWS, ...modifiers)).toEqual(doing(...modifiers));
  expect(keysOf(MAC, ...modifiers)).toEqual(doing('AltLeft', 'MetaLeft', 'AltRight', 'MetaRight'));
  for (const layer of [WINDOWS, MAC]) {
    expect(keysOf(layer, 'KeyW', 'KeyD', 'ArrowLeft')).toEqual(doing('ArrowUp', 'ArrowRight', 'KeyA'));
  }
  // On an Fn layer the places exchange whatever the factory put there, not letters and arrows: W
  // gets what the up arrow has in area 0x32, and the other way round.
  for (const layer of [FN, MAC_FN]) expect(keysOf(layer, 'KeyW', 'ArrowUp')).toEqual([fnOf('ArrowUp'), fnOf('KeyW')]);
  await restoreLayers('all');
  expect([keysOf(WINDOWS, 'KeyW'), memory(SETTINGS)[14]]).toEqual([doing('KeyW'), 0]);
});

test('a key whose function ceases to exist does what the switches say, and is dead on no layer', async () => {
  keyboard = plugIn({ productId: 12737 });
  fillLayers();
  await open(keyboard);
  await applyKeyboardLayoutFeatures({ mac: true, wasd: true });
  await restoreLayers('mac');
  await restoreLayers('macFn');
  const before = LAYERS.map(memory);
  const combo = [0x70, 1, 6] as const;
  for (const layer of ['default', 'fn', 'mac', 'macFn'] as const) {
    // `assignTriplet` takes its layer from the store, so setting it there is enough to aim at each
    // table in turn.
    useKeyboardStore.setState({ currentLayer: layer });
    // W is moved by Swap WASD and K is not, so the release is checked for a key that the switch
    // concerns and for one that it leaves alone.
    for (const key of ['KeyW', 'KeyK']) await assignTriplet(placeOf(key), combo, { text: 'toast.keyUpdated' });
  }
  expect(LAYERS.map((layer) => keysOf(layer, 'KeyW', 'KeyK'))).toEqual(LAYERS.map(() => [combo, combo]));
  await releaseKeys((triplet) => String(triplet) === String(combo));
  expect(LAYERS.map(memory)).toEqual(before);
});

// Each number is one above that of an area: settings, Windows, Fn, Mac and Mac Fn, in this order.
// The change thus fails at a different step in each case.
test.each([0x15, 0x18, 0x34, 0x27, 0x2a])(
  'when %i is refused, all layers and settings stay as they were',
  async (command) => {
    await start(12924);
    const before = [SETTINGS, ...LAYERS].map(memory);
    keyboard.faults.add({ act: 'refuse', command, chunk: 0 });
    await expect(applyKeyboardLayoutFeatures({ mac: true, wasd: true })).rejects.toThrow();
    // Polled, because the rejection may arrive before everything has been put back.
    await expect.poll(() => [SETTINGS, ...LAYERS].map(memory)).toEqual(before);
  },
);

test.each([0x16, WINDOWS, FN, MAC, RECORDS])(
  'where a keyboard does not tell all of %i, no key is moved',
  async (area) => {
    await start(12924);
    await saveAdvancedKey({ mode: 'rs', pair: [A(), D()] }, slotOf('KeyA'));
    const before = [SETTINGS, RECORDS, ...LAYERS].map(memory);
    // Without this, copies that are already held could answer in place of the keyboard, and the
    // refused chunk would never be asked for. The factory table is named in a call of its own.
    forgetCopies(keyboard.path('command'));
    forgetCopies(keyboard.path('command'), ['defaultKeyRect']);
    keyboard.faults.add({ act: 'refuse', command: area, chunk: 4, times: 0 });
    await expect(applyKeyboardLayoutFeatures({ mac: false, wasd: true })).rejects.toThrow('could not be read');
    // One more change, an empty one, has to go through before the memory is compared.
    await edit([], async () => {});
    expect([SETTINGS, RECORDS, ...LAYERS].map(memory)).toEqual(before);
  },
);

test('where the factory table of a layer is told in part, its keys keep their places', async () => {
  await start(12924);
  await applyKeyboardLayoutFeatures({ mac: false, wasd: true });
  // Only one chunk of the factory Fn table is refused. If the rest were closed up around the gap,
  // the functions after it would stand at wrong places.
  keyboard.faults.add({ act: 'refuse', command: 0x32, chunk: 4, times: 0 });
  expect(await restoreKeySlotToDefault(placeOf('Minus'), 'fn')).toBe(true);
  expect(keysOf(FN, 'Minus')).toEqual(doing('VOL_DEC'));
});

test('without a factory table no switch is turned; what stands on one layer can be restored without the others', async () => {
  keyboard = plugIn({ productId: 12924 });
  // Kept aside because the area is emptied next. It has to be back before `placeOf` looks for K,
  // which searches this very table.
  const factory = memory(0x16);
  keyboard.memory.area(0x16)!.fill(0);
  keyboard.faults.add({ act: 'refuse', command: FN, chunk: 4, times: 0 });
  await open(keyboard);
  await expect(applyKeyboardLayoutFeatures({ mac: false, wasd: true })).rejects.toThrow('defaultKeyRect unavailable');
  expect(memory(SETTINGS)[14]).toBe(0);
  keyboard.memory.area(0x16)!.set(factory);
  keyboard.memory.area(WINDOWS)!.set([0x10, 0, 5], placeOf('KeyK'));
  // The Fn layer still can't be read in full here, and that must not hold up the Windows layer.
  await restoreLayers('default');
  expect(memory(WINDOWS)).toEqual(factory);
});

test('a layer whose keys are not as the setting says is put right by the next turn', async () => {
  keyboard = plugIn({ productId: 12700 });
  // The setting says that the keys are swapped while the tables are not. If the switch trusted the
  // byte alone, turning it off would swap keys that stand where they belong.
  keyboard.memory.area(SETTINGS)![14] = 1;
  await open(keyboard);
  const before = LAYERS.map(memory);
  await applyKeyboardLayoutFeatures({ mac: false, wasd: false });
  expect([LAYERS.map(memory), memory(SETTINGS)[14]]).toEqual([before, 0]);
});

test.each([[false, false], [false, true], [true, false]])(
  "Mac layers that hold an older version's copy were set by nobody, with Swap WASD on there: %s, and now: %s",
  async (wasSwapped, wasd) => {
    await start(12924);
    await assign(['F5'], ['KeyA']);
    await saveAdvancedKey({ mode: 'mt', time: 200, hold: 'ControlLeft', tap: 'Escape' }, slotOf('CapsLock'));
    await applyKeyboardLayoutFeatures({ mac: false, wasd });
    for (const [area, layer] of [[MAC, 'default'], [MAC_FN, 'fn']] as const) {
      // The Windows table already has Swap WASD as `wasd` says, so the copy is turned only where
      // the two differ. With false before and true now, the swapped letters are turned back, and
      // the copy ends unswapped, as `wasSwapped` asks.
      const copy = withTurned(layer, memory(layerOf[layer]), memory(0x16), { mac: true, wasd: wasSwapped !== wasd });
      keyboard.memory.area(area)!.set(copy);
    }
    await open(keyboard);
    // Saved after the copies were made, so the Windows layer now has something that they lack. If
    // the keyboard went over to its Mac layers, this key would be lost to the user; byte 26 must
    // therefore stay 0.
    await saveAdvancedKey({ mode: 'tgl', time: 200, key: 'KeyQ' }, slotOf('KeyQ'));
    const advanced = keysOf(WINDOWS, 'CapsLock', 'KeyQ');
    await applyKeyboardLayoutFeatures({ mac: true, wasd });
    expect([memory(SETTINGS)[26], keysOf(WINDOWS, 'CapsLock', 'KeyQ')]).toEqual([0, advanced]);
  },
);

const ARROWS = ['ArrowUp', 'ArrowLeft', 'ArrowDown', 'ArrowRight'];
const LETTERS = ['KeyW', 'KeyA', 'KeyS', 'KeyD'];
/**
 * Goes through the lists in step, one write for each key, on the layer that is shown. There must
 * be a function for each key, since a missing one would be refused.
 */
const assign = async (keys: readonly string[], functions: readonly string[]) => {
  for (const [at, key] of keys.entries()) await applyBoardKeyMapping(placeOf(key), functions[at] as CodeName);
};

// In the first case only the up arrow changes, and the other three go on typing arrows. In the
// second the Windows layer looks just as if Swap WASD were on, though the switch is off. W must
// come back as W in both, and not as the arrow that the switch would give it.
test.each([
  ['keep theirs, but one', ['PageUp']],
  ['get the letters', LETTERS],
])(
  'W, A, S and D that type arrows by hand are restored as any other key, where the arrows %s',
  async (_, functions) => {
    await start(12924);
    const before = LAYERS.map(memory);
    await assign([...LETTERS, ...ARROWS.slice(0, functions.length)], [...ARROWS, ...functions]);
    await restoreKeySlotToDefault(placeOf('KeyW'));
    expect(keysOf(WINDOWS, 'KeyW')).toEqual(doing('KeyW'));
    await restoreLayers('default');
    expect(LAYERS.map(memory)).toEqual(before);
  },
);

// A hand-made exchange of left Meta and left Alt is part of what Mac Mode does on these layers. No
// way back may take it for the whole and move right Alt or the Fn layer as well.
test.each<[string, () => Promise<unknown>]>([
  ['key by key', async () => {
    for (const key of ['MetaLeft', 'AltLeft']) await restoreKeySlotToDefault(placeOf(key));
  }],
  ['with their layer', () => restoreLayers('default')],
  ['by Mac Mode, on and off', async () => {
    for (const mac of [true, false]) await applyKeyboardLayoutFeatures({ mac, wasd: false });
  }],
])('Win and Alt that were exchanged by hand are restored %s, and no other key changes', async (_, restore) => {
  for (const productId of [12737, 12913, 12924]) {
    await start(productId);
    const before = [SETTINGS, ...LAYERS].map(memory);
    await assign(['MetaLeft', 'AltLeft'], ['AltLeft', 'MetaLeft']);
    await restore();
    expect([SETTINGS, ...LAYERS].map(memory)).toEqual(before);
  }
});

test.each<[string, () => Promise<void>]>([
  ['the switch', () => applyKeyboardLayoutFeatures({ mac: false, wasd: false })],
  ['a restore of the layer', () => restoreLayers('default')],
])('Mac Mode stays on when right Alt gets its own function back, and ends whole by %s', async (_, end) => {
  for (const productId of [12737, 12913, 12924]) {
    await start(productId);
    const before = [SETTINGS, ...LAYERS].map(memory);
    await applyKeyboardLayoutFeatures({ mac: true, wasd: false });
    // Mac Mode had made this key right Meta. With its own function back, only part of the exchange
    // is left on the Windows layer, which must still count as the mode being on.
    await assign(['AltRight'], ['AltRight']);
    expect(isMacImitated()).toBe(true);
    await end();
    expect([SETTINGS, ...LAYERS].map(memory)).toEqual(before);
  }
});

test.each([[['MetaLeft']], [['AltLeft']], [['MetaLeft', 'AltLeft']]])(
  'Mac Mode can be turned off when right Alt has its own function, and %s another one',
  async (keys) => {
    await start(12924);
    const before = memory(FN);
    await applyKeyboardLayoutFeatures({ mac: true, wasd: false });
    // These keys are set on the Windows layer alone, so its Fn layer still has the whole exchange.
    // That is also why only the Fn table is compared with its snapshot at the end: the other one
    // keeps what was set by hand.
    await assign(['AltRight', ...keys], ['AltRight', 'KeyF', 'KeyG']);
    expect(isMacImitated()).toBe(true);
    await applyKeyboardLayoutFeatures({ mac: false, wasd: false });
    expect([isMacImitated(), memory(FN)]).toEqual([false, before]);
  },
);

test('keys that were exchanged by hand on a Mac layer stay so when the Windows layer is restored', async () => {
  await start(12924);
  await applyKeyboardLayoutFeatures({ mac: true, wasd: false });
  await selectLayer('mac');
  await assign([...LETTERS, ...ARROWS], [...ARROWS, ...LETTERS]);
  const before = memory(MAC);
  // Restoring the Windows layer ends the switches on all layers. Letters and arrows that were
  // exchanged by hand look like Swap WASD, so the Mac layer could be swapped back by mistake.
  await restoreLayers('default');
  expect(memory(MAC)).toEqual(before);
});

test('Swap WASD gives back also arrows that its user put there', async () => {
  await start(12924);
  await assign([...LETTERS, 'ArrowUp'], [...ARROWS, 'PageUp']);
  const before = [SETTINGS, ...LAYERS].map(memory);
  for (const wasd of [true, false]) await applyKeyboardLayoutFeatures({ mac: false, wasd });
  expect([SETTINGS, ...LAYERS].map(memory)).toEqual(before);
});

test('keys that were exchanged back by hand stay so when Swap WASD ends, and the Fn layer follows', async () => {
  await start(12924);
  const before = [SETTINGS, ...LAYERS].map(memory);
  await applyKeyboardLayoutFeatures({ mac: false, wasd: true });
  // Gives the eight keys their own functions while the switch is on. When it ends they must not be
  // exchanged once more, but the Fn layer, which nobody touched, still has to be turned back.
  await assign([...LETTERS, ...ARROWS], [...LETTERS, ...ARROWS]);
  await applyKeyboardLayoutFeatures({ mac: false, wasd: false });
  expect([SETTINGS, ...LAYERS].map(memory)).toEqual(before);
});

test('a keyboard whose Mac layers are empty never works with them', async () => {
  keyboard = plugIn({ productId: 12700 });
  for (const layer of [MAC, MAC_FN]) keyboard.memory.area(layer)!.fill(0);
  await open(keyboard);
  await applyKeyboardLayoutFeatures({ mac: true, wasd: false });
  // With nothing in the Mac layers, the Windows layer takes the exchange itself and byte 26 stays
  // 0.
  expect([memory(SETTINGS)[26], keysOf(WINDOWS, 'AltRight', 'MetaRight')]).toEqual([0, doing('MetaRight', 'AltRight')]);
});

test.each<[string, () => Extract<AdvancedKey, { pair: unknown }>]>([
  ['socd', () => ({ mode: 'socd', priority: 0, pair: [F(), A()] })],
  ['rs', () => ({ mode: 'rs', pair: [A(), F()] })],
])('a pair (%s) goes along with its letters', async (_mode, pair) => {
  await start(12924);
  await saveAdvancedKey({ mode: 'tgl', time: 200, key: 'KeyQ' }, slotOf('KeyW'));
  await saveAdvancedKey(pair(), slotOf('KeyA'));
  const advanced = () => parseKeyRectToAdvancedDeviceState(memory(WINDOWS), memory(RECORDS)).advancedKeysAddedBySlot;
  const { [slotOf('KeyW')]: toggle } = advanced();
  await applyKeyboardLayoutFeatures({ mac: false, wasd: true });
  // Picks the records by the slots where they should now be. `others` catches what was left behind
  // at A or W, or doubled, and must be empty.
  const { [slotOf('ArrowLeft')]: left, [slotOf('KeyF')]: f, [slotOf('ArrowUp')]: up, ...others } = advanced();
  // Only the slot of A changes, to that of the left arrow. Its key stays A, since the pair goes on
  // typing the letter, and F stays where it is.
  const moved = {
    ...pair(),
    pair: pair().pair.map((key) => key.key === 'KeyA' ? { ...key, slot: slotOf('ArrowLeft') } : key),
  };
  // Both halves of a pair hold the same record, so F is compared with the half that moved.
  expect([decodeAdvancedKey(left), f, up, others]).toEqual([moved, left, toggle, {}]);
  expect(keysOf(WINDOWS, 'KeyA')).toEqual(doing('ArrowLeft'));
});

// The toggle is put on W while Swap WASD is on. Whichever way it ends, W must type the up arrow,
// and not the W of the factory table.
test.each<[string, () => Promise<unknown>]>([
  ['deleted', () => deleteAdvancedKey({ slot: slotOf('KeyW'), record: memory(RECORDS).slice(0, 6) })],
  ['restored', () => restoreAdvancedKey(placeOf('KeyW'))],
  ['ended with all others', restoreWindowsDefaultLayer],
])('a key whose advanced function is %s does what the switches say', async (_how, end) => {
  await start(12924);
  await applyKeyboardLayoutFeatures({ mac: false, wasd: true });
  await saveAdvancedKey({ mode: 'tgl', time: 200, key: 'KeyQ' }, slotOf('KeyW'));
  await end();
  expect(keysOf(WINDOWS, 'KeyW', 'ArrowUp')).toEqual(doing('ArrowUp', 'KeyW'));
});

test('what is asked of an advanced key never changes a normal one', async () => {
  await start(12924);
  await applyKeyboardLayoutFeatures({ mac: false, wasd: true });
  await restoreAdvancedKey(placeOf('KeyW'));
  expect(keysOf(WINDOWS, 'KeyW')).toEqual(doing('ArrowUp'));
});

test('a key that is restored does what the switches say', async () => {
  await start(12924);
  await applyKeyboardLayoutFeatures({ mac: false, wasd: true });
  const { getDefaultFnKeyRect, getMacDefaultKeyRect, getMacFnDefaultKeyRect } = useKeyboardStore.getState();
  // The factory tables are read first, so that the store has them when it works out what to show
  // for a restored key.
  for (const read of [getDefaultFnKeyRect, getMacDefaultKeyRect, getMacFnDefaultKeyRect]) await read();
  const shown: Bytes[] = [];
  // Collects each function that the screen is told to expect. After a restore the last of them
  // must equal what the keyboard then holds, so the screen never shows the factory function where
  // a switch gives another.
  const stop = useChosenFunctions.subscribe((chosen) => shown.push(...[...chosen.values()].map(({ value }) => value)));
  const before = LAYERS.map(memory);
  for (const layer of ['default', 'fn', 'mac', 'macFn'] as const) {
    useKeyboardStore.setState({ currentLayer: layer });
    await assignTriplet(placeOf('KeyW'), [0x10, 0, 5], { text: 'toast.keyUpdated' });
    await restoreKeySlotToDefault(placeOf('KeyW'));
    expect(shown.slice(-1)).toEqual(keysOf(layerOf[layer], 'KeyW'));
  }
  stop();
  expect(LAYERS.map(memory)).toEqual(before);
});

test.each(['default', 'all'] as const)('restoring %s ends both switches, on all layers', async (layer) => {
  await start(12924);
  const before = [SETTINGS, ...LAYERS].map(memory);
  await applyKeyboardLayoutFeatures({ mac: true, wasd: true });
  await restoreLayers(layer);
  expect([SETTINGS, ...LAYERS].map(memory)).toEqual(before);
  // A later advanced key shows whether a switch is still remembered somewhere: when it ends, W
  // must get its factory function and not an arrow.
  await saveAdvancedKey({ mode: 'tgl', time: 200, key: 'KeyQ' }, slotOf('KeyW'));
  await restoreAdvancedKey(placeOf('KeyW'));
  expect([SETTINGS, ...LAYERS].map(memory)).toEqual(before);
});

test('Windows layers that imitate a Mac are restored also while the keyboard works with its Mac layers', async () => {
  await start(12924);
  const before = LAYERS.map(memory);
  await applyKeyboardLayoutFeatures({ mac: true, wasd: true });
  await selectLayer('mac');
  await restoreLayers('all');
  // Selecting the Mac layer made the keyboard work with it, so byte 26 stays 1 while all four
  // tables go back.
  expect([LAYERS.map(memory), memory(SETTINGS)[26]]).toEqual([before, 1]);
});

// Only the main layer in use ends the switch, and here that is the Mac one. Restoring any other
// leaves all tables as they were with the switch on. Mac Mode moves no keys on this keyboard, so
// `off` holds for the tables even while it is on.
test.each([['default', true], ['fn', true], ['mac', false], ['macFn', true]] as const)(
  'while a keyboard works with its Mac layers, restoring %s leaves Swap WASD on: %s',
  async (layer, isOn) => {
    await start(12700);
    const off = LAYERS.map(memory);
    await applyKeyboardLayoutFeatures({ mac: true, wasd: true });
    const on = LAYERS.map(memory);
    await restoreLayers(layer);
    expect([memory(SETTINGS)[14], LAYERS.map(memory)]).toEqual([Number(isOn), isOn ? on : off]);
  },
);

test.each<[string, () => Promise<unknown>]>([
  ['advanced', () => saveAdvancedKey({ mode: 'tgl', time: 200, key: 'KeyQ' }, slotOf('AltRight'))],
  ['other', () => applyBoardKeyMapping(placeOf('AltRight'), 'ControlRight')],
])('a Mac layout stays one while its right Alt key has an %s function', async (_kind, change) => {
  await start(12924);
  await applyKeyboardLayoutFeatures({ mac: true, wasd: false });
  const before = memory(WINDOWS);
  await change();
  expect(isMacImitated()).toBe(true);
  // Restoring gives right Alt the function that Mac Mode has for it, right Meta, and so the table
  // from before the change.
  await restoreKeySlotToDefault(placeOf('AltRight'));
  expect(memory(WINDOWS)).toEqual(before);
});
