import { keyLegend } from '@/components/keyboard';
import type { TextKey } from '@/locales';
import { type AdvancedMode, type Bytes, dksRowsIn, findKeyByCode, findKeyCode, wordAt } from '@shared/keyboard';

/** One key in the summary of an advanced key, with what it stands for. */
export interface SummaryKey {
  text: string;
  caption?: TextKey;
}

export interface Summary {
  keys: readonly SummaryKey[];
  milliseconds?: number;
}

/** The key that a record names at this place. */
export function keyTextAt(record: Bytes, at: number): string {
  const name = findKeyCode(record, at, at + 1);
  return name ? keyLegend(name) : findKeyByCode(at, record, at + 1);
}

const NO_KEY = '—';

const two = (record: Bytes, first: TextKey, second: TextKey): Summary => ({
  keys: [{ text: keyTextAt(record, 4), caption: first }, { text: keyTextAt(record, 6), caption: second }],
  milliseconds: wordAt(record, 2),
});

/** What a stored key does, beside its own name. */
export const summaries: Readonly<Record<AdvancedMode, (record: Bytes) => Summary>> = {
  tgl: (record) => ({ keys: [{ text: keyTextAt(record, 4) }], milliseconds: wordAt(record, 2) }),
  mt: (record) => two(record, 'keyboardDriver.advancedKey.mt.hold', 'keyboardDriver.advancedKey.mt.click'),
  end: (record) =>
    two(record, 'keyboardDriver.advancedKey.end.pressTrigger', 'keyboardDriver.advancedKey.end.releaseTrigger'),
  dks: (record) => ({
    keys: dksRowsIn(record).map(({ at, count }, row) => ({
      text: count ? keyTextAt(record, at) : NO_KEY,
      caption: `keyboardDriver.advancedKey.dks.summaryLabels.${row}`,
    })),
  }),
  socd: (record) => ({ keys: [{ text: keyTextAt(record, 6), ...winner(record, 3) }] }),
  rs: (record) => ({ keys: [{ text: keyTextAt(record, 6) }] }),
};

/** The caption of the key that always wins, if this one does. */
export const winner = (record: Bytes, priority: number): Pick<SummaryKey, 'caption'> =>
  record[1] >> 4 === priority ? { caption: 'keyboardDriver.advancedKey.socdPriority.listBadge' } : {};
