/*
 * Checks how streamed colours are counted, shown and handed on, and how a keyboard shines by its
 * own settings without them. The first test feeds LiveLight directly with made-up times. The
 * others connect a keyboard, send it a request or change its memory, and read the outcome through
 * the views.
 */
import { expect, test } from 'vitest';
import { toHex } from './hex';
import { connect, request } from './host.fixture';
import { LiveLight } from './liveLight';
import { lightView, liveFrames, momentView } from './views';

test('counts whole frames apart from those that broke off or have a gap', () => {
  const light = new LiveLight();
  const frame = (start: number, ...addresses: number[]) =>
    addresses.forEach((address) =>
      light.take(address, new Array<number>(address === 240 ? 21 : 24).fill(start), start)
    );
  const all = Array.from({ length: 11 }, (_, chunk) => chunk * 24);
  frame(0, ...all);
  frame(500, ...all.slice(0, 4));
  frame(600, ...all.filter((address) => address !== 48));
  frame(1100, ...all);
  // Whole frames end at 261 bytes (10 × 24 + 21). The second stops at 96, and in the third address
  // 72 arrives where 48 is due, so 2 of 4 are whole. The frame at 0 lies outside the last second
  // before 1100, which leaves 3.
  expect([light.frames, light.whole, light.perSecond(1100)]).toEqual([4, 2, 3]);
  expect([light.isShown(1200), light.isShown(2200)]).toEqual([true, false]);
});

test("live colours hide the keyboard's own and change no area", async () => {
  const { ask, keyboard } = await connect({ productId: 12924 });
  // Copied because area hands out the bytes themselves, which would always equal themselves later.
  const own = keyboard.memory.area(0x19)!.slice();
  keyboard.change(0x14, [0], { offset: 5 });
  expect(lightView(keyboard).colours).toBe('ff'.repeat(261));
  expect(await ask(request(0x1d, 0, 3, [1, 2, 3]))).toMatch(/^061d000003....55/);
  expect(lightView(keyboard)).toEqual({ frames: 1, whole: 1, perSecond: 1, colours: `010203${'00'.repeat(258)}` });
  expect(keyboard.memory.area(0x19)).toEqual(own);
});

test('who follows the light gets each whole frame once, key by key', async () => {
  const { ask, keyboard } = await connect({ productId: 12924 });
  const frames = liveFrames([keyboard]);
  const next = async () => (await frames.next()).value;
  expect(await next()).toEqual([]);
  await ask(request(0x1d, 0, 3, [1, 2, 3]));
  const [{ id, colours }] = (await next()) as { id: number; colours: number[][] }[];
  // Colours follow the order of board.keys, so the place of slot 0 has to be looked up.
  expect([id, colours[keyboard.board.keys.findIndex(({ slot }) => slot === 0)]]).toEqual([0, [1, 2, 3]]);
  expect(await next()).toEqual([]);
  await frames.return(undefined);
});

// Each function turns the light area's hex into the expected colours. With four bytes a light, the
// pattern drops the first and keeps the other three: aa010203 becomes 010203.
test.each([
  ['custom', [17, 4], 12924, (own: string) => own],
  ['custom, several lights a key', [17, 4], 12819, (own: string) => own.replace(/..(.{6})/g, '$1')],
  ['off', [18, 4], 12924, (own: string) => own.replace(/./g, '0')],
  ['in one colour at half brightness', [10, 2, 0, 0, 0], 12924, (own: string) => own.replace(/../g, '80')],
])('shines by its settings: %s', async (_name, settings, productId, colours) => {
  const { keyboard } = await connect({ productId });
  keyboard.change(0x14, settings, { offset: 1 });
  expect(lightView(keyboard).colours).toBe(colours(toHex(keyboard.memory.area(0x19)!)));
});

// W is light 35 counted from 0, and its colour fills the last three bytes of its record: from 141
// with four bytes a light, from 105 with three.
test.each([[12819, 4], [12932, 3]])('where lights are painted one by one, they are counted as one reads: %i', async (
  productId,
  bytesPerLight,
) => {
  const { keyboard } = await connect({ productId });
  keyboard.change(0x14, [17, 4], { offset: 1 });
  // Before W stand 16 function keys, 17 keys of the number row, Tab and Q.
  keyboard.change(0x19, [1, 2, 3], { offset: 36 * bytesPerLight - 3 });
  const { keys } = momentView(keyboard);
  expect(keys[keyboard.board.keys.findIndex(({ code }) => code === 'KeyW')]!.colour).toEqual([1, 2, 3]);
});
