import { codeValues, type CodeName } from '@shared/keyboard/codes';
import { AREA, lightCount } from './areas';
import { triplet, type Board } from './board';
import { litKeys } from './colours';
import { fromHex } from './hex';
import type { Product } from './products';
import { spectrum } from './spectrum';

const FN_ACTIONS: readonly (readonly [key: CodeName, action: CodeName])[] = [
  ['Digit0', 'Mute'],
  ['Minus', 'VOL_DEC'],
  ['Equal', 'VOL_ADD'],
  ['Comma', 'PREV'],
  ['Period', 'NEXT'],
  ['Slash', 'PLAY'],
];
/** The keyboard's own functions: light brighter, darker, faster, slower, off, next effect; Windows key locked. */
const OWN_FUNCTIONS: readonly (readonly [key: CodeName, number: number])[] = [
  ['ArrowUp', 33],
  ['ArrowDown', 34],
  ['ArrowRight', 36],
  ['ArrowLeft', 37],
  ['Backspace', 43],
  ['Backslash', 44],
  ['MetaLeft', 4],
];
const MAC_PAIRS: readonly (readonly [CodeName, CodeName])[] = [['MetaLeft', 'AltLeft'], ['MetaRight', 'AltRight']];
/** Backlight off and sleep after ten minutes, in seconds, for each kind of connection. */
const TIMER = [0x58, 0x02];

function fnTable(board: Board): number[] {
  const table = new Array<number>(board.table.length).fill(0);
  const put = (code: CodeName, bytes: readonly number[]) => {
    const key = board.keys.find((candidate) => candidate.code === code);
    if (key) table.splice(key.slot * 3, 3, ...bytes);
  };
  for (const [code, action] of FN_ACTIONS) put(code, triplet(codeValues[action]));
  for (const [code, number] of OWN_FUNCTIONS) put(code, [0x60, number, 0]);
  return table;
}

/** Meta and Alt change places on each side that has both. */
function macTable(windows: readonly number[]): number[] {
  const table = [...windows];
  const offsetOf = (name: CodeName) => {
    const wanted = triplet(codeValues[name]).join();
    return windows.findIndex((_, at) => at % 3 === 0 && windows.slice(at, at + 3).join() === wanted);
  };
  for (const [meta, alt] of MAC_PAIRS) {
    const at = [offsetOf(meta), offsetOf(alt)] as const;
    if (at.includes(-1)) continue;
    table.splice(at[0], 3, ...triplet(codeValues[alt]));
    table.splice(at[1], 3, ...triplet(codeValues[meta]));
  }
  return table;
}

function settings(product: Product): number[] {
  const bytes = new Array<number>(64).fill(0);
  bytes.splice(1, 2, 10, 4);
  bytes[5] = 1; // many colours; the one that follows takes their place when they are switched off
  bytes.splice(6, 3, 0xff, 0xff, 0xff);
  // Logo light: waves in white, bright. Side light: the same, breathing.
  bytes.splice(28, 6, 0xff, 0xff, 0xff, 0, 4, 0);
  bytes.splice(36, 6, 0xff, 0xff, 0xff, 0, 4, 0);
  for (let at = 15; at < 25; at += 2) bytes.splice(at, 2, ...TIMER);
  for (const [at, byte] of Object.entries(product.settings)) bytes[Number(at)] = byte;
  return bytes;
}

/** A spectrum from left to right, so that choosing the custom effect shows at once that each key has its own colour. */
function customLight(info: Uint8Array, board: Board): number[] {
  const keys = litKeys(board, info);
  const bytes: number[] = [];
  for (let light = 0; light < lightCount(info); light++) {
    const key = keys[light];
    if (info[48]) bytes.push(0);
    bytes.push(...(key ? spectrum(key.left / board.width) : [0, 0, 0]));
  }
  return bytes;
}

/** What the factory writes into each area, by its read command. Areas that are missing here hold zeros. */
export function factoryContents(product: Product, info: Uint8Array, serial: readonly number[], board: Board) {
  const fn = fnTable(board);
  const mute = board.keys.find((key) => key.code === 'Digit0')!.slot;
  const lightNumbers = Array.from({ length: lightCount(info) }, (_, light) => [light & 0xff, light >> 8]).flat();
  return {
    [AREA.info]: info,
    [AREA.serial]: serial,
    [AREA.windows]: board.table,
    [AREA.fn]: fn,
    [AREA.mac]: product.macLayers === false ? [] : macTable(board.table),
    [AREA.macFn]: product.macLayers === false ? [] : macTable(fn),
    [AREA.settings]: settings(product),
    [AREA.travel]: Array.from({ length: info[4]! }, () => fromHex(product.travelRecord ?? '')).flat(),
    [AREA.lightMatrix]: lightNumbers,
    [AREA.customLight]: customLight(info, board),
    [AREA.fnLocks]: [mute, ...triplet(codeValues.Mute), ...new Array<number>(252).fill(0xff)],
    [AREA.voltage]: [1],
  };
}
