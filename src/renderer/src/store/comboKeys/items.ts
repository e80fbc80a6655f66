import { Refusal } from '@/store/edits';
import { codeValues, KeyType, type Triplet, tripletOfCode } from '@shared/keyboard';
import { toByte } from '@shared/protocol';
import type { ComboKeyItem } from './types';

export const sortedModifiersSignature = ({ currentKey }: ComboKeyItem) => currentKey.toSorted().join(',');

/** Presses the same keys, in whatever order they were chosen. */
export const isSameCombination = (a: ComboKeyItem, b: ComboKeyItem) =>
  a.keydownCode === b.keydownCode && sortedModifiersSignature(a) === sortedModifiersSignature(b);

export const sameStoredItem = (a: ComboKeyItem, b: ComboKeyItem) =>
  a.keydownCode === b.keydownCode && String(a.currentKey) === String(b.currentKey);

/** The modifiers that a name stands for, one bit each. */
const modifierBits: ReadonlyMap<string, number> = new Map(
  Object.entries<readonly string[]>(codeValues).flatMap(([name, [, bits]]) => (bits ? [[name, toByte(bits)]] : [])),
);

/** What a key table holds for a key that presses them all. Old lists can name keys that don't exist. */
export function comboTriplet({ keydownCode, currentKey }: ComboKeyItem): Triplet | Refusal {
  const main = tripletOfCode(keydownCode);
  if (!main) return new Refusal('toast.mainKeyNotFound');
  let mask = 0;
  for (const name of currentKey) {
    const bits = modifierBits.get(name);
    if (bits === undefined) return new Refusal('toast.modifierKeyNotFound');
    mask |= bits;
  }
  return [KeyType.FN_COMBO, mask, main[2] || main[1]];
}
