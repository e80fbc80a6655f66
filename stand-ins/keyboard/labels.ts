import { allkeys, codeValues } from '@shared/keyboard/codes';
import { triplet } from './board';

const LEGENDS = new Map<string, string>(Object.values(allkeys).map((key) => [key!.code, key!.key[0]!]));
const NAMES = new Map(Object.entries(codeValues).map(([name, texts]) => [triplet(texts).join(), name]));

/** Actions that no table names one by one, by the first byte. */
const KINDS: Readonly<Record<number, string>> = {
  0x50: 'Macro',
  0x51: 'Macro',
  0x61: 'Text',
  0x80: 'DKS',
  0x81: 'MT',
  0x82: 'TGL',
  0x83: 'SOCD',
  0x84: 'RS',
  0x85: 'END',
};

const inWords = (name: string) => {
  const words = name.replace(/^(OFFICE|MS)_/, '').replaceAll('_', ' ').toLowerCase();
  return words[0]!.toUpperCase() + words.slice(1);
};

/** What a key slot's 3 bytes do, short enough for a cap. */
export function labelOf(action: readonly number[]): string {
  const [type = 0, low = 0, high = 0] = action;
  const name = NAMES.get(action.join());
  if (name) return LEGENDS.get(name) ?? inWords(name);
  if (type === 0x20 && high === 0x20) return `Custom ${low}`;
  return KINDS[type] ?? (type === 0 ? '' : `${type.toString(16)} ${low.toString(16)} ${high.toString(16)}`);
}
