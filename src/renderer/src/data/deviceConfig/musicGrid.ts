import type { CodeName } from '@shared/keyboard';
import type { MusicGrid } from './types';

const COLUMNS = 19;

/** Each row lists its runs of neighbouring keys by the column where the run begins. */
export const musicGrid = (rows: readonly Readonly<Record<number, string>>[]): MusicGrid =>
  rows.map((runs) => {
    const cells = new Array<CodeName | null>(COLUMNS).fill(null);
    for (const [column, names] of Object.entries(runs)) {
      const keys = names.split(' ') as CodeName[];
      cells.splice(Number(column), keys.length, ...keys);
    }
    return cells;
  });
