import type { Legends } from '@/components/keyboard';
import type { TextKey } from '@/locales';
import {
  type AdvancedMode,
  type Bytes,
  decodeAdvancedKey,
  findKeyByCode,
  findKeyCode,
  partsOfRecord,
} from '@shared/keyboard';

/** One key in the summary of an advanced key, with what it stands for. */
export interface SummaryKey {
  text: string;
  caption?: TextKey;
}

const NO_KEY = '—';

type KeyLegend = Legends['keyLegend'];

function textOf(key: Bytes | undefined, keyLegend: KeyLegend): string {
  if (!key) return NO_KEY;
  const name = findKeyCode(key, 0, 1);
  return name ? keyLegend(name) : findKeyByCode(0, key, 1);
}

const captions: Readonly<Partial<Record<AdvancedMode, readonly TextKey[]>>> = {
  mt: ['keyboardDriver.advancedKey.mt.hold', 'keyboardDriver.advancedKey.mt.click'],
  end: ['keyboardDriver.advancedKey.end.pressTrigger', 'keyboardDriver.advancedKey.end.releaseTrigger'],
  dks: [
    'keyboardDriver.advancedKey.dks.summaryLabels.0',
    'keyboardDriver.advancedKey.dks.summaryLabels.1',
    'keyboardDriver.advancedKey.dks.summaryLabels.2',
    'keyboardDriver.advancedKey.dks.summaryLabels.3',
  ],
};

/** What a stored key does. The first key of a pair is the one that it is named for. */
export function summaryOf(mode: AdvancedMode, record: Bytes, keyLegend: KeyLegend) {
  const { keys, time, priority, winner } = partsOfRecord(record);
  const stored = decodeAdvancedKey(record);
  /** A row of a dynamic keystroke acts at any moment: it is called by its first. */
  const captionAt = (at: number) => (stored?.mode === 'dks' ? stored.rows[at].marks[0]?.from : at);
  const shown = keys.map((key, at): SummaryKey => ({
    text: textOf(key, keyLegend),
    caption: at === winner
      ? 'keyboardDriver.advancedKey.socdPriority.listBadge'
      : captions[mode]?.[captionAt(at) ?? -1],
  }));
  return { keys: shown, milliseconds: time, priority };
}
