import type { MusicGrid } from '@/data/deviceConfig';
import type { KeyPosition, MusicWorkerConfig } from '@/workers/music/protocol';
import {
  type Bytes,
  type DeviceInfoData,
  isMultiLight,
  ledNumbers,
  tripletAt,
  tripletOfCode,
  tripletStarts,
} from '@shared/keyboard';

export type MusicKeys = Pick<MusicWorkerConfig, 'keyPosition' | 'totalColumns' | 'totalRows' | 'keyPositionMaxIndex'>;

interface KeyboardLights {
  grid: MusicGrid;
  info: Pick<DeviceInfoData, 'deviceType' | '_productId' | 'version'>;
  lightMatrix: Bytes;
  factoryTable: Bytes;
}

/** A cell without a light. */
const isGap = (cell: string | null): cell is null => !cell || cell === 'undefined' || cell.includes('-undefined');

/** These number their lights by the matrix only from a newer firmware on. */
const renumbered = [12753, 12797];

const followsMatrix = ({ deviceType, _productId, version }: KeyboardLights['info']) =>
  isMultiLight(deviceType) || (renumbered.includes(_productId) && version > '1.20');

/** The light matrix counts the cells with a light, row by row. */
function placesByMatrix(grid: MusicGrid, matrix: Bytes): KeyPosition[][] {
  const numbers = ledNumbers(matrix).values();
  return grid.map((row) => row.flatMap((code, col) => {
    const number = isGap(code) ? undefined : numbers.next().value;
    return number === undefined ? [] : [{ col, index: 3 * number, code: code! }];
  }));
}

/** Each light stands where its key stands in the key table. */
function placesByTable(grid: MusicGrid, table: Bytes): KeyPosition[][] {
  const cells = new Map<string, { row: number; col: number; code: string }>();
  grid.forEach((cellsOfRow, row) => cellsOfRow.forEach((code, col) => {
    const triplet = isGap(code) ? undefined : tripletOfCode(code);
    if (triplet) cells.set(triplet.join(), { row, col, code: code! });
  }));
  const rows: KeyPosition[][] = grid.map(() => []);
  for (const index of tripletStarts(table)) {
    const cell = cells.get(tripletAt(table, index).join());
    if (cell) rows[cell.row].push({ col: cell.col, index, code: cell.code });
  }
  return rows;
}

/** Where the lights of the music grid stand in a light frame. */
export function musicKeysOf({ grid, info, lightMatrix, factoryTable }: KeyboardLights): MusicKeys {
  const keyPosition = followsMatrix(info) ? placesByMatrix(grid, lightMatrix) : placesByTable(grid, factoryTable);
  const indices = keyPosition.flat().map(({ index }) => index);
  return {
    keyPosition,
    totalColumns: Math.max(0, ...grid.map(({ length }) => length)),
    totalRows: keyPosition.length,
    keyPositionMaxIndex: indices.length ? Math.max(...indices) + 3 : 0,
  };
}
