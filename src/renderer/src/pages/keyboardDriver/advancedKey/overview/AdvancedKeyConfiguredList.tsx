/*
 * Lists the advanced keys held by the keyboard, each as a button that opens its editor and a
 * second one that asks before removing it. useItems flattens the maps per mode into one list,
 * joining the two keys of a pair into one item, and summaryOf turns each record into the texts
 * shown. Opening and removing both hand the page the item's first slot together with its record.
 */
import { CircleSlash2, Link, Trash2 } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { ModeBadge, useLegends } from '@/components/keyboard';
import { useOwnCode } from '@/components/keyboard/useTypedTable';
import { EmptyState, IconButton } from '@/components/ui';
import { useQuestion } from '@/hooks/useQuestion';
import { useKeyboardDriverSyncStore } from '@/store/device';
import { type AdvancedMode, type Bytes, groupKeysByEqualPayload, tripletStartFromSlot } from '@shared/keyboard';
import { DeleteDialog } from '../DeleteDialog';
import { useAdvancedKeyPage } from '../state/page';
import { useAdvancedKeys } from '../state/useAdvancedKeys';
import { openerName } from '../useFocusOnOpening';
import { type SummaryKey, summaryOf } from './summaries';
import './configuredList.css';

/**
 * Sets the order of the groups in the list.
 */
const modesInOrder: readonly AdvancedMode[] = ['tgl', 'mt', 'dks', 'socd', 'rs', 'end'];

/** An advanced key, or a pair of them, as the keyboard holds it. */
interface Item {
  mode: AdvancedMode;
  /**
   * One slot for a single key; for a pair, the slots that share the record.
   */
  slots: readonly number[];
  record: Bytes;
}

const isPair = ({ mode }: Item) => mode === 'socd' || mode === 'rs';

function useItems(): Item[] {
  const maps = useAdvancedKeys();
  return modesInOrder.flatMap((mode) => {
    const single = Object.entries(maps[mode]).map(([slot, data]) => ({ keys: [slot], data }));
    // Keys of a pair are recognised by equal records: slots 4 and 9 with the same bytes become one
    // item with the slots [4, 9]. Object keys are strings, hence the conversion to numbers below.
    const entries = mode === 'socd' || mode === 'rs' ? groupKeysByEqualPayload(maps[mode]) : single;
    return entries.map(({ keys, data }) => ({ mode, slots: keys.map(Number), record: data }));
  });
}

function KeyChip({ text, caption }: SummaryKey) {
  const { t } = useTranslation();
  return (
    <span className="summary-part">
      <b>{text}</b>
      {caption && <small>{t(caption)}</small>}
    </span>
  );
}

function AdvancedKeyItem({ item, onDelete }: { item: Item; onDelete: () => void }) {
  const { t } = useTranslation();
  const page = useAdvancedKeyPage();
  const { keyLegend } = useLegends();
  const ownCode = useOwnCode();
  // The first slot stands for the whole pair, here as well as for removal and for the React key.
  const { mode, slots: [slot], record } = item;
  // Only priorities 0 and 1 get a label below; 2 and 3 show none. A time of 0 is left out just
  // like a missing one.
  const { keys, milliseconds, priority } = summaryOf(mode, record, keyLegend);
  // A slot counts keys, while the table is addressed by where a triplet starts, so the slot is
  // converted first.
  const name = keyLegend(ownCode(tripletStartFromSlot(slot)) ?? '');
  // The summary of a pair already holds both keys, so its first one leads. For a single key the
  // physical key is put in front: Caps with the action Esc gives Caps as own and Esc among the
  // others.
  const [own, ...others] = isPair(item) ? keys : [{ text: name }, ...keys];
  return (
    <li>
      <button type="button" data-opens={openerName(mode, slot)} onClick={() => page.edit(mode, { slot, record })}>
        <KeyChip {...own} />
        <span className="summary-part is-mode">
          <ModeBadge mode={mode} />
          <Link size={12} />
          {(priority === 0 || priority === 1) && (
            <small>{t(`keyboardDriver.advancedKey.socdPriority.labels.${priority}`)}</small>
          )}
        </span>
        <span className="summary-rest">
          {others.map((key, at) => <KeyChip key={at} {...key} />)}
          {Boolean(milliseconds) && <span className="time">{milliseconds}ms</span>}
        </span>
      </button>
      <IconButton
        look="ghost"
        size="sm"
        onClick={onDelete}
        name={t(`keyboardDriver.advancedKey.configuredList.${isPair(item) ? 'deletePair' : 'deleteKey'}`)}
      >
        <Trash2 />
      </IconButton>
    </li>
  );
}

/** What the keyboard holds, each key or pair with what it does: to be changed or taken away. */
export function AdvancedKeyConfiguredList() {
  const { t } = useTranslation();
  const page = useAdvancedKeyPage();
  const items = useItems();
  // Before the first sync an empty list says nothing about the keyboard, so the empty notice waits
  // for it.
  const isRead = useKeyboardDriverSyncStore((state) => state.initialSyncDone);
  const { ask, about, dialog } = useQuestion<Item>(({ slots: [slot], record }) => page.remove({ slot, record }));
  // Placed in both branches, so the dialog is also there when the list is empty.
  const question = <DeleteDialog {...dialog} mode={about?.mode} />;
  if (items.length === 0) {
    return (
      <section className="configured-keys">
        {isRead && (
          <EmptyState
            icon={<CircleSlash2 />}
            title={t('keyboardDriver.advancedKey.empty.title')}
            about={t('keyboardDriver.advancedKey.empty.description')}
          />
        )}
        {question}
      </section>
    );
  }
  return (
    <section className="configured-keys">
      <h2>{t('keyboardDriver.advancedKey.configuredList.title')}</h2>
      <ul>
        {items.map((item) => (
          <AdvancedKeyItem key={`${item.mode}${item.slots[0]}`} item={item} onDelete={() => ask(item)} />
        ))}
      </ul>
      {question}
    </section>
  );
}
