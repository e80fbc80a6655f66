import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { VirtualKeyboard } from '../../../../../stand-ins/keyboard';
import { open, plugIn, rack } from '../../../../../tests/support/deviceLayer';
import {
  type AdvancedKey,
  findTripleStartIndex,
  isDriverMacLayoutApplied,
  slotFromTripletStart,
  tripletAt,
  tripletOfCode,
} from '@shared/keyboard';
import { useKeyboardStore } from '@/store/device';
import {
  applyKeyboardLayoutFeatures,
  assignTriplet,
  deleteAdvancedKey,
  releaseKeys,
  restoreAdvancedKey,
  restoreLayers,
  restoreWindowsDefaultLayer,
  saveAdvancedKey,
} from '.';

const [SETTINGS, WINDOWS, FN, MAC, MAC_FN, RECORDS] = [0x14, 0x17, 0x33, 0x26, 0x29, 0x3a];
const LAYERS = [WINDOWS, FN, MAC, MAC_FN];

let keyboard: VirtualKeyboard;

const memory = (area: number) => [...keyboard.memory.area(area)!];
const placeOf = (key: string) => findTripleStartIndex(memory(0x16), tripletOfCode(key)!)!;
const slotOf = (key: string) => slotFromTripletStart(placeOf(key));
/** What keys do on a layer. */
const keysOf = (area: number, ...keys: string[]) => keys.map((key) => tripletAt(memory(area), placeOf(key)));
const doing = (...keys: string[]) => keys.map((key) => tripletOfCode(key));

async function start(productId: number) {
  keyboard = plugIn({ productId });
  await open(keyboard);
}

beforeEach(() => {
  for (const level of ['log', 'info', 'warn', 'error'] as const) vi.spyOn(console, level).mockImplementation(() => {});
});

afterEach(() => {
  expect(rack.keyboards.flatMap(({ violations }) => violations)).toEqual([]);
  for (const one of rack.keyboards) one.unplug();
});

test('a keyboard without a right Meta key imitates a Mac on its Windows layers, and comes back from it', async () => {
  await start(12924);
  const before = memory(WINDOWS);
  await applyKeyboardLayoutFeatures({ mac: true, wasd: false });
  expect(keysOf(WINDOWS, 'MetaLeft', 'AltLeft', 'AltRight')).toEqual(doing('AltLeft', 'MetaLeft', 'MetaRight'));
  expect([memory(MAC), memory(MAC_FN), memory(SETTINGS)[26]]).toEqual([memory(WINDOWS), memory(FN), 0]);
  expect(isDriverMacLayoutApplied(memory(WINDOWS), memory(0x16))).toBe(true);
  await applyKeyboardLayoutFeatures({ mac: false, wasd: false });
  expect(memory(WINDOWS)).toEqual(before);
});

test('one that has the key works with its Mac layers; swapped keys are so on every layer', async () => {
  await start(12700);
  const fn = memory(0x32);
  const fnOf = (key: string) => tripletAt(fn, placeOf(key));
  await applyKeyboardLayoutFeatures({ mac: true, wasd: true });
  expect([memory(SETTINGS)[14], memory(SETTINGS)[26]]).toEqual([1, 1]);
  const modifiers = ['MetaLeft', 'AltLeft', 'MetaRight', 'AltRight'];
  expect(keysOf(WINDOWS, ...modifiers)).toEqual(doing(...modifiers));
  expect(keysOf(MAC, ...modifiers)).toEqual(doing('AltLeft', 'MetaLeft', 'AltRight', 'MetaRight'));
  for (const layer of [WINDOWS, MAC]) {
    expect(keysOf(layer, 'KeyW', 'KeyD', 'ArrowLeft')).toEqual(doing('ArrowUp', 'ArrowRight', 'KeyA'));
  }
  for (const layer of [FN, MAC_FN]) expect(keysOf(layer, 'KeyW', 'ArrowUp')).toEqual([fnOf('ArrowUp'), fnOf('KeyW')]);
  await restoreLayers('all');
  expect([keysOf(WINDOWS, 'KeyW'), memory(SETTINGS)[14]]).toEqual([doing('KeyW'), 0]);
});

test('a key whose function ceases to exist does what the switches say, and is dead on no layer', async () => {
  // Its Mac layers are empty from the factory.
  await start(12737);
  await applyKeyboardLayoutFeatures({ mac: true, wasd: true });
  const before = LAYERS.map(memory);
  const combo = [0x70, 1, 6] as const;
  for (const layer of ['default', 'fn', 'mac', 'macFn'] as const) {
    useKeyboardStore.setState({ currentLayer: layer });
    for (const key of ['KeyW', 'KeyK']) await assignTriplet(placeOf(key), combo, { text: 'toast.keyUpdated' });
  }
  expect(LAYERS.map((layer) => keysOf(layer, 'KeyW', 'KeyK'))).toEqual(LAYERS.map(() => [combo, combo]));
  await releaseKeys((triplet) => String(triplet) === String(combo));
  expect(LAYERS.map(memory)).toEqual(before);
});

test.each([0x15, 0x18, 0x34, 0x27, 0x2a])(
  'when %i is refused, all layers and settings stay as they were',
  async (command) => {
    await start(12924);
    const before = [SETTINGS, ...LAYERS].map(memory);
    keyboard.faults.add({ act: 'refuse', command, chunk: 0 });
    await expect(applyKeyboardLayoutFeatures({ mac: true, wasd: true })).rejects.toThrow();
    await expect.poll(() => [SETTINGS, ...LAYERS].map(memory)).toEqual(before);
  },
);

test('where a keyboard does not tell what its arrows do, no key changes places with them', async () => {
  keyboard = plugIn({ productId: 12924 });
  const before = memory(WINDOWS);
  keyboard.faults.add({ act: 'refuse', command: WINDOWS, chunk: 4, times: 0 });
  await open(keyboard);
  await expect(applyKeyboardLayoutFeatures({ mac: false, wasd: true })).rejects.toThrow();
  expect(memory(WINDOWS)).toEqual(before);
});

const [A, F] = ['KeyA', 'KeyF'].map((key) => () => ({ slot: slotOf(key), key }));

test.each<[string, () => AdvancedKey]>([
  ['socd', () => ({ mode: 'socd', priority: 0, pair: [F(), A()] })],
  ['rs', () => ({ mode: 'rs', pair: [A(), F()] })],
])('a pair (%s) goes whole when one of its keys is moved; other advanced keys stay', async (_mode, pair) => {
  await start(12924);
  await saveAdvancedKey({ mode: 'tgl', time: 200, key: 'KeyQ' }, slotOf('KeyQ'));
  const alone = [keysOf(WINDOWS, 'KeyQ'), memory(RECORDS)];
  await saveAdvancedKey(pair(), slotOf('KeyA'));
  expect(keysOf(WINDOWS, 'KeyF')).not.toEqual(doing('KeyF'));
  await applyKeyboardLayoutFeatures({ mac: false, wasd: true });
  expect(keysOf(WINDOWS, 'KeyA', 'KeyF')).toEqual(doing('ArrowLeft', 'KeyF'));
  expect([keysOf(WINDOWS, 'KeyQ'), memory(RECORDS)]).toEqual(alone);
});

test('a switch ends only the advanced keys that it is about; the Mac layers have none', async () => {
  await start(12924);
  await saveAdvancedKey({ mode: 'tgl', time: 200, key: 'KeyQ' }, slotOf('MetaLeft'));
  await saveAdvancedKey(
    { mode: 'socd', priority: 0, pair: [A(), { slot: slotOf('KeyD'), key: 'KeyD' }] },
    slotOf('KeyA'),
  );
  const [pair, records] = [keysOf(WINDOWS, 'KeyA', 'KeyD'), memory(RECORDS)];
  await applyKeyboardLayoutFeatures({ mac: true, wasd: false });
  expect(keysOf(WINDOWS, 'MetaLeft', 'AltLeft')).toEqual(doing('AltLeft', 'MetaLeft'));
  expect([keysOf(WINDOWS, 'KeyA', 'KeyD'), memory(RECORDS)]).toEqual([pair, records]);
  expect(keysOf(MAC, 'KeyA', 'KeyD')).toEqual(doing('KeyA', 'KeyD'));
  await applyKeyboardLayoutFeatures({ mac: true, wasd: true });
  expect(keysOf(WINDOWS, 'KeyA', 'KeyD', 'AltLeft')).toEqual(doing('ArrowLeft', 'ArrowRight', 'MetaLeft'));
});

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

test('a restored layer is not swapped any more: its switch is off, and W is W behind an advanced function too', async () => {
  await start(12924);
  const before = [SETTINGS, ...LAYERS].map(memory);
  await applyKeyboardLayoutFeatures({ mac: false, wasd: true });
  await restoreLayers('all');
  await saveAdvancedKey({ mode: 'tgl', time: 200, key: 'KeyQ' }, slotOf('KeyW'));
  await restoreAdvancedKey(placeOf('KeyW'));
  expect([SETTINGS, ...LAYERS].map(memory)).toEqual(before);
});

test.each(['default', 'mac'] as const)('when %s is restored, the switch still tells what W does', async (layer) => {
  await start(12700);
  await applyKeyboardLayoutFeatures({ mac: true, wasd: true });
  await restoreLayers(layer);
  expect(keysOf(MAC, 'KeyW')).toEqual(doing(memory(SETTINGS)[14] ? 'ArrowUp' : 'KeyW'));
});

test('a Mac layout stays one while its right Alt key has an advanced function', async () => {
  await start(12924);
  await applyKeyboardLayoutFeatures({ mac: true, wasd: false });
  const before = memory(WINDOWS);
  await saveAdvancedKey({ mode: 'tgl', time: 200, key: 'KeyQ' }, slotOf('AltRight'));
  expect(isDriverMacLayoutApplied(memory(WINDOWS), memory(0x16))).toBe(true);
  await restoreAdvancedKey(placeOf('AltRight'));
  expect(memory(WINDOWS)).toEqual(before);
});
