import { pressKeyAllkeys } from '@/data/paletteKeys';
import type { ComboKeyItem } from '@/store/comboKeys';

/** How the palettes name a key. */
const paletteLegends = new Map<string, string>(
  [...pressKeyAllkeys.compare, ...pressKeyAllkeys.keyBoard].map(({ code, Pointer: [legend] }) => [code, legend]),
);

export const modifiers = pressKeyAllkeys.compare.map(({ code }) => ({
  code: code as string,
  legend: paletteLegends.get(code)!,
}));

/** The whole combination in words. */
export const comboLegend = ({ currentKey, keydownCode }: ComboKeyItem) =>
  [...modifiers.map(({ code }) => code).filter((code) => currentKey.includes(code)), keydownCode]
    .map((code) => paletteLegends.get(code) ?? code).join(' + ');
