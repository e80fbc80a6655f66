/*
 * Turns a virtual keyboard's state into plain objects for a list, a page and a stream of live
 * light. The views only read: each call gathers its values afresh from the keyboard's light,
 * memory, keys and firmware. Key colours pass through one helper that puts them in the board's
 * order, so the live frames and the momentary view both match the keys that the page has drawn
 * once.
 */
import { AREA } from './areas';
import { litKeys, shiningColours } from './colours';
import { toHex } from './hex';
import type { VirtualKeyboard } from './keyboard';
import { labelOf } from './labels';

/** How a list names a keyboard. */
export const summary = ({ id, options, name, plugged, state, wire }: VirtualKeyboard) => ({
  id,
  productId: options.productId,
  name,
  plugged,
  state,
  behindReceiver: options.behindReceiver ?? false,
  handles: wire.handles,
});

export const lightView = (keyboard: VirtualKeyboard) => ({
  frames: keyboard.light.frames,
  whole: keyboard.light.whole,
  perSecond: keyboard.light.perSecond(),
  colours: toHex(shiningColours(keyboard)),
});

export function firmwareView({ firmware: { flash } }: VirtualKeyboard) {
  // The minor number is padded to two digits below, so 1 and 7 give "1.07".
  const { productId, major, minor } = flash.running;
  return {
    state: flash.mode,
    productId,
    version: `${major}.${String(minor).padStart(2, '0')}`,
    bytes: toHex(flash.image),
  };
}

/** What the page draws once. */
export const boardView = ({ board, keys, memory }: VirtualKeyboard) => ({
  width: board.width,
  height: board.height,
  travel: keys.travel,
  profiles: memory.profileCount,
  brightest: memory.area(AREA.info)![12] || 4,
  keys: board.keys,
});

/** The colour of each key as it shines now, in the board's order. */
function keyColours(keyboard: VirtualKeyboard): number[][] {
  const colours = shiningColours(keyboard);
  const keys = litKeys(keyboard.board, keyboard.memory.area(AREA.info)!);
  return keyboard.board.keys.map((key) => {
    // Colours come as three numbers per lit key, so the third lit key starts at 6. A key without a
    // light gives -1, and slice(-3, 0) is then an empty list.
    const start = 3 * keys.indexOf(key);
    return colours.slice(start, start + 3);
  });
}

const LOOK_EVERY = 8;

/** The live light of all keyboards, frame by frame, as long as somebody reads it. */
export async function* liveFrames(keyboards: readonly VirtualKeyboard[]) {
  const seen = new Map<VirtualKeyboard, number>();
  for (;;) {
    // A keyboard without a whole frame yet counts as seen at 0 and is left out.
    const changed = keyboards.filter(({ light }, at) => light.whole !== (seen.get(keyboards[at]!) ?? 0));
    for (const keyboard of changed) seen.set(keyboard, keyboard.light.whole);
    // Yields an empty list too when nothing changed. Frames that finish while the reader is busy
    // merge into one.
    yield changed.map((keyboard) => ({ id: keyboard.id, colours: keyColours(keyboard) }));
    await new Promise((resolve) => {
      setTimeout(resolve, LOOK_EVERY);
    });
  }
}

/** What the page draws again and again; its keys stand in the board's order. */
export function momentView(keyboard: VirtualKeyboard) {
  const { plugged, faults, violations, sensors, keys, memory, light, board } = keyboard;
  const colours = keyColours(keyboard);
  const settings = memory.area(AREA.settings)!;
  return {
    plugged,
    asleep: faults.asleep,
    violations,
    mode: sensors.mode,
    layer: keys.layer,
    profile: memory.profile,
    brightness: settings[2]!,
    isMac: settings[26] !== 0,
    framesPerSecond: light.perSecond(),
    keys: board.keys.map(({ slot }, at) => {
      const action = keys.action(slot);
      // Three numbers per slot: slot 5 has 15 to 17. Joined, they compare by content.
      const isFactory = action.join() === board.table.slice(slot * 3, slot * 3 + 3).join();
      return {
        colour: colours[at]!,
        depth: keys.depths.get(slot) ?? 0,
        isClosed: keys.isClosed(slot),
        label: isFactory ? null : labelOf(action),
      };
    }),
  };
}
