/*
 * Joins the legends of a combination's modifiers and that of its `keydownCode` with ' + ', in the
 * order of the modifier list and not that of `currentKey`.
 */
import type { Legends } from '@/components/keyboard';
import { pressKeyAllkeys } from '@/data/paletteKeys';
import type { ComboKeyItem } from '@/store/comboKeys';

export const modifiers = pressKeyAllkeys.compare.map(({ code, Pointer: [legend] }) => ({
  code: code as string,
  legend,
}));

/** The whole combination in words. */
export const comboLegend = ({ currentKey, keydownCode }: ComboKeyItem, keyLegend: Legends['keyLegend']) =>
  [...modifiers.filter(({ code }) => currentKey.includes(code)).map(({ legend }) => legend), keyLegend(keydownCode)]
    .join(' + ');
