import { Group, type IGroupInputData, Rect } from 'leafer-ui';
import type { KeyPlace } from './keyPlaces';

export { gridOfKeys, type KeyPlace, placesOfKeys, placesOnBoard } from './keyPlaces';

interface Look {
  /** Of the keys. */
  cornerRadius: number;
  /** How far the case reaches beyond them. */
  margin: number;
}

/** A keyboard that stands on the stage; its keys are named by the place of their red value in a light frame. */
export interface KeyboardModel {
  container: Group;
  /** The whole keyboard in units of its own. */
  box: { x: number; y: number; width: number; height: number };
  keys: Map<string, Rect>;
  /** Length of its light frame. */
  maxIndex: number;
}

/** Has to be added to a layer yet. */
export function makeKeyboard(
  id: string,
  places: readonly KeyPlace[],
  { cornerRadius, margin }: Look,
  options: IGroupInputData = {},
): KeyboardModel {
  const container = new Group({
    name: `keyboard-device-${id}`,
    draggable: true,
    editable: true,
    zIndex: 1000,
    ...options,
  });
  const keys = new Map<string, Rect>();
  for (const { offset, ...place } of places) {
    // Its place is that of its centre.
    const key = new Rect({ ...place, name: String(offset), cornerRadius, fill: '#000000', around: 'center' });
    container.add(key);
    keys.set(key.name!, key);
  }
  const { x, y, width, height } = container.boxBounds;
  const box = { x: x - margin, y: y - margin, width: width + 2 * margin, height: height + 2 * margin };
  container.addAt(new Rect({ ...box, name: 'keyboard-background', fill: '#2e2d2d', cornerRadius: 8 }), 0);
  return { container, box, keys, maxIndex: places.length ? Math.max(...places.map(({ offset }) => offset)) + 3 : 0 };
}
