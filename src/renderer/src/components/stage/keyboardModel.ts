import { Group, type IGroupInputData, Rect } from 'leafer-ui';
import type { KeyPlace } from './keyPlaces';

export { gridOfKeys, type KeyPlace, placesOfKeys } from './keyPlaces';

interface Look {
  keyWidth: number;
  keyHeight: number;
  cornerRadius: number;
  background: { x: number; y: number; width: number; height: number };
}

/** A keyboard that stands on the stage; its keys are named by the place of their red value in a light frame. */
export interface KeyboardModel {
  container: Group;
  keys: Map<string, Rect>;
  /** Length of its light frame. */
  maxIndex: number;
}

/** The smallest box around the centres of the keys. */
export function boundsOfKeys(places: readonly KeyPlace[]) {
  if (!places.length) return { x: 0, y: 0, width: 0, height: 0 };
  const xs = places.map(({ x }) => x);
  const ys = places.map(({ y }) => y);
  const [x, y] = [Math.min(...xs), Math.min(...ys)];
  return { x, y, width: Math.max(...xs) - x, height: Math.max(...ys) - y };
}

/** Has to be added to a layer yet. */
export function makeKeyboard(
  id: string,
  places: readonly KeyPlace[],
  look: Look,
  options: IGroupInputData = {},
): KeyboardModel {
  const { keyWidth: width, keyHeight: height, cornerRadius, background } = look;
  const container = new Group({
    name: `keyboard-device-${id}`,
    draggable: true,
    editable: true,
    zIndex: 1000,
    ...options,
  });
  container.add(new Rect({ ...background, name: 'keyboard-background', fill: '#2e2d2d', cornerRadius: 8 }));
  const keys = new Map<string, Rect>();
  for (const { offset, x, y } of places) {
    // Its place is that of its centre.
    const key = new Rect({
      name: String(offset),
      x,
      y,
      width,
      height,
      cornerRadius,
      fill: '#000000',
      around: 'center',
    });
    container.add(key);
    keys.set(key.name!, key);
  }
  return { container, keys, maxIndex: places.length ? Math.max(...places.map(({ offset }) => offset)) + 3 : 0 };
}
