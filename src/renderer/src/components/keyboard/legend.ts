import type { LayoutKey, LayoutRow } from '@/data/deviceConfig';
import { pressKeyAllkeys } from '@/data/paletteKeys';
import { allkeys, codeValues, TRIPLET_TO_CODE_VALUE_KEY } from '@shared/keyboard';
import { toByte } from '@shared/protocol';
import { translateLegend } from './keyLabels/actionTexts';
import { joinKeyLabel } from './placement';

/** What is printed on a cap: the main text, and the symbol above it. */
interface CapLegend {
  text: string;
  second?: string;
}

/** Keys whose legend stands on one line although it has two symbols. */
export const HORIZONTAL_KEY_CODES: ReadonlySet<string> = new Set(['K45']);

type KeyLabelLines = { single: string } | { top: string; bottom: string };

export function splitKeyLabelLines(lines: readonly string[]): KeyLabelLines {
  if (lines.length < 2) return { single: joinKeyLabel(lines) };
  return { top: lines[0], bottom: joinKeyLabel(lines.slice(1)) };
}

/** Whether a cap shows its own printed legend: always without a text, else only when the text says the same. */
export function shouldUseStackedKeyLabel(item: Pick<LayoutKey, 'key' | 'code'>, displayText?: string): boolean {
  if (HORIZONTAL_KEY_CODES.has(item.code ?? '') || item.key.length < 2) return false;
  return displayText === undefined || displayText === joinKeyLabel(item.key) || displayText === item.key[0];
}

/** The legend of a cap that shows `displayText`, or its own legend without one. */
export function capLegend(item: Pick<LayoutKey, 'key' | 'code'>, displayText?: string): CapLegend {
  if (!shouldUseStackedKeyLabel(item, displayText)) {
    return { text: displayText ?? (joinKeyLabel(item.key) || (item.code ?? '')) };
  }
  const lines = splitKeyLabelLines(item.key);
  return 'single' in lines ? { text: lines.single } : { text: lines.top, second: lines.bottom };
}

const pickerLegends: ReadonlyMap<string, string> = new Map(
  pressKeyAllkeys.keyBoard.map(({ code, Pointer }) => [code, Pointer[0]]),
);

/** Whether this keyboard prints something else on the key than others do. */
export const hasOwnLegend = ({ key, code }: Pick<LayoutKey, 'key' | 'code'>): boolean =>
  key.length > 0 && joinKeyLabel(key) !== joinKeyLabel(allkeys[code ?? '']?.key);

/** How the keys of one keyboard are called. */
export interface Legends {
  /** The lines of a legend, if something is printed on such a key. */
  linesOf: (code: string) => readonly string[] | undefined;
  /** What the cap of a key says first; its name when nothing is printed there. */
  mainLegend: (code: string) => string;
  /** The short name of an action as the key picker writes it, which tells left from right. Empty for no name. */
  keyLegend: (code: string) => string;
}

/** By what is printed on this board, then by what is usual. */
export function legendsOf(board: readonly LayoutRow[] = []): Legends {
  const own = new Map(
    board.flat().filter(hasOwnLegend).map(({ key, codeValue }) => {
      const code: string | undefined = TRIPLET_TO_CODE_VALUE_KEY.get(String(codeValue.map(toByte)));
      // Third symbols are only for the cap itself: Esc has three of them.
      return [code, key.slice(0, allkeys[code ?? '']?.key.length ?? 1)];
    }),
  );
  // ISO boards have this key in place of the other; to a computer both are the same.
  if (own.has('K42')) own.set('Backslash', own.get('K42')!);
  // A board without the key left of 1 prints on Esc what it types.
  const onEscape = board.flat().find(({ code }) => code === 'Escape')?.key.slice(1, 3);
  if (onEscape?.length) own.set('Backquote', onEscape);
  const linesOf = (code: string) => own.get(code) ?? allkeys[code]?.key;
  const mainLegend = (code: string) => translateLegend(code) ?? linesOf(code)?.[0] ?? code;
  const keyLegend = (code: string) => own.get(code)?.[0] ?? pickerLegends.get(code) ?? mainLegend(code);
  return { linesOf, mainLegend, keyLegend };
}

/** The keys that a combination holds down, each with its bit, in the order in which they are named. */
export const modifiers = pressKeyAllkeys.compare.map(({ code, Pointer: [legend] }) => ({
  code: code as string,
  legend,
  bit: toByte(codeValues[code][1]!),
}));

/** Where it does not fit into a line, the sign begins the next one. */
const PLUS = ' +\u00a0';

/** What a combination holds down and what it presses, in words. The modifiers at the left are the usual ones. */
export const comboLegend = (isHeld: (modifier: (typeof modifiers)[number]) => boolean, main?: string): string =>
  [...modifiers.filter(isHeld).map(({ legend }) => legend.replace(/^L/, '')), main].filter(Boolean).join(PLUS);
