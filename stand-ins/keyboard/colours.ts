import { AREA, lightCount, severalLights } from './areas';
import type { Board, BoardKey } from './board';
import type { VirtualKeyboard } from './keyboard';
import { spectrum } from './spectrum';

const CUSTOM_EFFECT = 17;
const OFF = 18;
/** Effects that show a spectrum and have no colour of their own. */
const SPECTRUM_EFFECTS = [2, 4, 8, 14, 16, 19, 20];

/** The key over each light. A single one is counted by its slot, several as one reads; what is left lies under no key. */
export function litKeys(board: Board, info: Uint8Array): (BoardKey | undefined)[] {
  if (severalLights(info)) return board.keys.toSorted((a, b) => a.top - b.top || a.left - b.left);
  const keys: (BoardKey | undefined)[] = [];
  for (const key of board.keys) keys[key.slot] = key;
  return keys;
}

/** R, G, B of every light as it shines now. An effect that moves is shown standing still. */
export function shiningColours({ plugged, memory, light: live, board }: VirtualKeyboard): number[] {
  const info = memory.area(AREA.info)!;
  const lights = lightCount(info);
  if (!plugged) return new Array<number>(lights * 3).fill(0);
  if (live.isShown()) return Array.from({ length: lights * 3 }, (_, at) => live.colours[at] ?? 0);

  const [, effect, level = 0, , , isRainbow, ...colour] = memory.area(AREA.settings)!;
  const strength = Math.min(1, level / (info[12] || 4));
  const own = memory.area(AREA.customLight)!;
  const stride = own.length / lights;
  const keys = litKeys(board, info);

  return Array.from({ length: lights }, (_, light) => {
    if (effect === OFF) return [0, 0, 0];
    if (effect === CUSTOM_EFFECT) return Array.from(own.slice((light + 1) * stride - 3, (light + 1) * stride));
    if (!isRainbow && !SPECTRUM_EFFECTS.includes(effect!)) return colour.slice(0, 3);
    return spectrum((keys[light]?.left ?? 0) / board.width);
  }).flat().map((channel) => Math.round(channel * strength));
}
