import type { LayoutKey } from '@/data/deviceConfig';
import { pressKeyAllkeys } from '@/data/paletteKeys';
import { allkeys } from '@shared/keyboard';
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
  const cut = lines.length === 3 ? 2 : 1;
  return { top: joinKeyLabel(lines.slice(0, cut)), bottom: joinKeyLabel(lines.slice(cut)) };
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

/** What the cap of a key says first; its name when nothing is printed there. */
export const mainLegend = (code: string): string => translateLegend(code) ?? allkeys[code]?.key[0] ?? code;

/** The short name of an action as the key picker writes it, which tells left from right. Empty for no name. */
export const keyLegend = (code: string): string => pickerLegends.get(code) ?? mainLegend(code);
