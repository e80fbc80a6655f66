import { allkeys, type CodeName, codeValues } from '@shared/keyboard';
import type { LayoutKey } from './types';

/** The side of an ordinary cap in rem. */
const CAP_SIZE = 3.35;

export type Placement = readonly [name: CodeName, left: number, width?: number, height?: number];

/** Builds the keys of one physical row; `unit` is the length in rem in which the numbers are given. */
export const layoutRow = (top: number, keys: readonly Placement[], unit = 1): LayoutKey[] =>
  keys.map(([name, left, width, height]) => ({
    key: [],
    ...allkeys[name],
    codeValue: codeValues[name],
    left: left * unit,
    top: top * unit,
    width: width === undefined ? CAP_SIZE : width * unit,
    height: height === undefined ? CAP_SIZE : height * unit,
  }));
