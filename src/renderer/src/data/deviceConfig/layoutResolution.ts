import { type Bytes, codeValues, findTripleStartIndex } from '@shared/keyboard';
import { toByte } from '@shared/protocol';
import { deviceConfigManager } from './device-config';
import type { DeviceLayouts, KeyboardLayoutConfig, LayoutKey, LayoutRow, MusicGrid } from './types';

/** Where the slot of each key action begins in the key tables, by `codeValueMapKey`. */
type LayoutIndices = Readonly<Record<string, number>>;

const K45_TRIPLE = codeValues.K45.map(toByte);

export const codeValueMapKey = (codeValue?: readonly string[] | null) => codeValue?.length ? codeValue.join(':') : null;

export function computeKeyIndicesFromDefaultKeyRect(rect: Bytes, rows: readonly LayoutRow[]): LayoutIndices {
  const indices: Record<string, number> = {};
  for (const { codeValue } of rows.flat()) {
    const name = codeValueMapKey(codeValue);
    const start = name && findTripleStartIndex(rect, codeValue.map(toByte));
    if (name && typeof start === 'number') indices[name] = start;
  }
  return indices;
}

/** A keyboard whose factory table knows the key left of Z is an ISO one. */
export const hasK45InDefaultKeyRect = (rect: Bytes) => findTripleStartIndex(rect, K45_TRIPLE) !== null;

export const shouldUseUkLayout = (layouts: DeviceLayouts | undefined, rect: Bytes) =>
  hasK45InDefaultKeyRect(rect) && Boolean(layouts?.keyboard?.layout_UK?.length || layouts?.keyboard_UK);

export function resolveKeyboardLayoutConfig(
  layouts: DeviceLayouts | undefined,
  rect: Bytes,
): KeyboardLayoutConfig | undefined {
  const keyboard = layouts?.keyboard;
  if (!keyboard) return undefined;
  const { width, height, layout, layout_UK: isoRows } = keyboard;
  const iso = isoRows?.length ? { width, height, layout: isoRows } : undefined;
  if (shouldUseUkLayout(layouts, rect)) {
    if (iso) return iso;
    if (layouts.keyboard_UK?.layout.length) return layouts.keyboard_UK;
  }
  return layout.length ? keyboard : (iso ?? keyboard);
}

export const resolveMusicLayout = (layouts: DeviceLayouts | undefined, rect: Bytes): MusicGrid | undefined =>
  (shouldUseUkLayout(layouts, rect) && layouts?.music_UK) || layouts?.music;

/** A key at an index is one and the same record each time, so that a cap is redrawn only when its slot moved. */
const placedKeys = new WeakMap<LayoutKey, Map<number | undefined, LayoutKey>>();

function placeKey(key: LayoutKey, index: number | undefined): LayoutKey {
  if (key.index === index) return key;
  const copies = placedKeys.get(key) ?? new Map<number | undefined, LayoutKey>();
  placedKeys.set(key, copies);
  const { index: _, ...unplaced } = key;
  const copy = copies.get(index) ?? (index === undefined ? unplaced : { ...unplaced, index });
  copies.set(index, copy);
  return copy;
}

export const applyLayoutIndices = (keys: readonly LayoutKey[], indices: LayoutIndices): LayoutKey[] =>
  keys.map((key) => placeKey(key, indices[codeValueMapKey(key.codeValue) ?? '']));

export const getResolvedKeyboardLayoutMatrix = (productId: number, rect: Bytes) =>
  resolveKeyboardLayoutConfig(deviceConfigManager.getConfig(productId)?.layout, rect)?.layout;

/** The keys of the board with the slots that this factory table gives them. */
export function getResolvedKeyboardLayoutFlat(productId: number, rect: Bytes) {
  const rows = getResolvedKeyboardLayoutMatrix(productId, rect) ?? [];
  return applyLayoutIndices(rows.flat(), computeKeyIndicesFromDefaultKeyRect(rect, rows));
}
