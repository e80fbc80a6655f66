/** One light: the key over it and the centre of its cell, in pixels of the studio's canvas at scale 1. */
export interface LedCell {
  key: string;
  x: number;
  y: number;
}

export interface LedMatrixLayout {
  width: number;
  height: number;
  /** Size of one light's cell. */
  keyWidth?: number;
  keyHeight?: number;
  /** In the order of the keyboard's own light matrix; an empty cell has no light and takes no number. */
  rows: readonly (readonly (LedCell | null)[])[];
  /** The same lights by name, in columns; "-undefined" marks a place of a key that has no light in that row. */
  musicLayout?: readonly (readonly (string | null)[])[];
}

/** The lights of one key in a row, by their x. */
export type KeyLeds = readonly [key: string, xs: readonly number[]];

export const ledRow = (y: number, keys: readonly KeyLeds[]): LedCell[] =>
  keys.flatMap(([key, xs]) => xs.map((x) => ({ key, x, y })));

export const digits = 'Digit1 Digit2 Digit3 Digit4 Digit5 Digit6 Digit7 Digit8 Digit9 Digit0 Minus Equal'.split(' ');
export const fromQ = 'KeyQ KeyW KeyE KeyR KeyT KeyY KeyU KeyI KeyO KeyP BracketLeft BracketRight'.split(' ');
export const fromA = 'KeyA KeyS KeyD KeyF KeyG KeyH KeyJ KeyK KeyL Semicolon Quote'.split(' ');
export const fromZ = 'KeyZ KeyX KeyC KeyV KeyB KeyN KeyM Comma Period Slash'.split(' ');

/** Names the lights of each row in `columns` columns; `gaps` tells the places without a light: [row, column, key]. */
export function ledMusicLayout(
  rows: readonly (readonly LedCell[])[],
  columns: number,
  gaps: readonly (readonly [number, number, string])[],
): (string | null)[][] {
  return rows.map((cells, at) => {
    const names: (string | null)[] = cells.map((cell) => cell.key);
    for (const [row, column, key] of gaps) if (row === at) names.splice(column, 0, `${key}-undefined`);
    return [...names, ...new Array<null>(columns - names.length).fill(null)];
  });
}
