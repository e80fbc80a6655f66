import { Command, type LucideIcon } from 'lucide-react';
import type { KeyFace } from '@/components/keyboard/capLook';
import { capLegend, comboLegend, hasOwnLegend, type Legends } from '@/components/keyboard/legend';
import { paletteIcons } from '@/components/keyboard/paletteIcons';
import { joinKeyLabel } from '@/components/keyboard/placement';
import type { LayoutKey } from '@/data/deviceConfig';
import { type PaletteItem, pressKeyAllkeys } from '@/data/paletteKeys';
import { highLowToDecimal, toByte } from '@shared/protocol';
import {
  type Bytes,
  type CodeName,
  holdsTriplet,
  isMacroKeyFirstByte,
  KeyType,
  THIRD_BYTE_TO_CODE_VALUE_KEY,
  type Triplet,
  TRIPLET_TO_CODE_VALUE_KEY,
  tripletAt,
} from '@shared/keyboard';
import { isQuickFn, type Translate, translateLegend, translatePressKeyLabel, translateQuickFn } from './actionTexts';

/** What a key does, for its cap. */
type KeyLabel =
  | { type: 'text'; text: string }
  | { type: 'icon'; icon?: LucideIcon; text: string }
  | { type: 'fn'; text: string; isLongPress: boolean };

/** What labels depend on beside the key and its table. */
export interface LabelContext {
  t: Translate;
  legends: Legends;
  /** The keyboard works for a Mac. */
  isMac: boolean;
}

export interface LabelledTable {
  table: Bytes;
  /** Only for an Fn layer: then the keyboard's own functions have names. */
  factoryFnTable?: Bytes;
}

/** Keys of other countries' keyboards. */
const SPECIAL_KEYS: ReadonlySet<CodeName> = new Set([
  'K14',
  'K42',
  'K45',
  'K56',
  'K107',
  'K133',
  'K131',
  'K132',
  'K150',
  'K151',
]);

const FN_WIRELESS_LONG_PRESS_TYPE = 0x62;
const FN_WIRELESS_MAP_TYPES: readonly number[] = [KeyType.FUNCTION, FN_WIRELESS_LONG_PRESS_TYPE];

/** Keys with a printed legend that show their picture all the same. */
const DRAWN_KEYS: readonly CodeName[] = ['Mute', 'Calc'];

const paletteItems = new Map<CodeName, PaletteItem>(
  Object.values(pressKeyAllkeys).flat().toReversed().map((item) => [item.code, item]),
);

const textLabel = (text: string): KeyLabel => ({ type: 'text', text });

function quickFnLabel([type, low, high]: Triplet, t: Translate): KeyLabel | undefined {
  const number = highLowToDecimal(high, low);
  if (!FN_WIRELESS_MAP_TYPES.includes(type) || !isQuickFn(number)) return undefined;
  return { type: 'fn', text: translateQuickFn(number, t), isLongPress: type === FN_WIRELESS_LONG_PRESS_TYPE };
}

/** A legend of this keyboard's own, as long as its key does what it did from the factory. */
const printedLegend = (item: LayoutKey, held: Bytes): string | undefined =>
  hasOwnLegend(item) && held.every((byte, at) => toByte(item.codeValue[at]) === byte)
    ? joinKeyLabel(item.key)
    : undefined;

function paletteLabel(code: CodeName, t: Translate): KeyLabel | undefined {
  const item = paletteItems.get(code);
  return item && { type: 'icon', icon: paletteIcons[code], text: translatePressKeyLabel(code, item.Pointer[0], t) };
}

/** The label of a known action, if it has one. */
function resolveMatchedCodeValueKey(name: CodeName, { t, legends }: LabelContext) {
  const legend = legends.linesOf(name);
  if (legend && !DRAWN_KEYS.includes(name)) return textLabel(translateLegend(name, t) ?? joinKeyLabel(legend));
  if (SPECIAL_KEYS.has(name)) return textLabel(translatePressKeyLabel(name, name, t));
  return paletteLabel(name, t);
}

/** The Windows key to a PC. */
const COMMAND = 0x08;

function comboLabel([, mask, usage]: Triplet, { legends, isMac }: LabelContext): KeyLabel {
  const main = THIRD_BYTE_TO_CODE_VALUE_KEY.get(usage);
  if (isMac && mask === COMMAND && main) return { type: 'icon', icon: Command, text: legends.mainLegend(main) };
  return textLabel(comboLegend(({ bit }) => (mask & bit) !== 0, main && legends.keyLegend(main)));
}

function heldLabel(item: LayoutKey, start: number, { table, factoryFnTable }: LabelledTable, context: LabelContext) {
  const held = tripletAt(table, start);
  const quickFn = factoryFnTable && holdsTriplet(factoryFnTable, start) && quickFnLabel(held, context.t);
  if (quickFn) return quickFn;
  const isCombo = held[0] === KeyType.FN_COMBO;
  const name = TRIPLET_TO_CODE_VALUE_KEY.get(String(held));
  // "Copy" and the like are Windows' shortcuts: on a Mac the same keys do something else.
  if (name && !(isCombo && context.isMac)) {
    const legend = printedLegend(item, held);
    return legend ? textLabel(legend) : resolveMatchedCodeValueKey(name, context) ?? null;
  }
  if (isCombo) return comboLabel(held, context);
  return isMacroKeyFirstByte(held[0]) ? textLabel(`M${held[1] + 1}`) : undefined;
}

/** What a key does, by the table of its layer. Nothing when only its own name is left to show. */
export function resolveKeyLabel(item: LayoutKey, tables: LabelledTable, context: LabelContext): KeyLabel | undefined {
  const { index, key } = item;
  const held = index !== undefined && holdsTriplet(tables.table, index)
    ? heldLabel(item, index, tables, context)
    : undefined;
  if (held !== undefined) return held ?? undefined;
  const legend = joinKeyLabel(key);
  return legend ? textLabel(legend) : undefined;
}

/** What a label puts on its cap. */
export function renderKeyButtonContent(label: KeyLabel | undefined, item: LayoutKey, longPressSuffix: string): KeyFace {
  switch (label?.type) {
    case 'icon':
      return label.icon ? { icon: label.icon, caption: label.text } : { text: label.text };
    case 'fn':
      return { text: label.isLongPress ? label.text + longPressSuffix : label.text };
    default:
      return capLegend(item, label?.text);
  }
}
