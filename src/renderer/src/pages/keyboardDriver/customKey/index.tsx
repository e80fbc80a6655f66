/*
 * Lists the custom keys of the active keyboard and lets the user filter, sort, create, change and
 * delete them. The keys pass from the hook through the filter and the sorting to a deferred list,
 * which the cards are drawn from. One drawer serves for new and existing keys, and its result goes
 * through `save`; a deletion has to be confirmed first.
 */
import { AppWindow, Plus, SearchX } from 'lucide-react';
import { useCallback, useDeferredValue, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { CustomKeyFilters, useCustomKeyFilter } from '@/components/customKeys';
import { Badge, Button, type ButtonProps, ConfirmDialog, EmptyState, Select, useChoices } from '@/components/ui';
import { useActiveProductId } from '@/hooks/useActiveKeyboard';
import { useCustomKeys } from '@/hooks/useCustomKeys';
import { useOpening } from '@/hooks/useOpening';
import { appToast } from '@/locales/appToast';
import { CUSTOM_KEY_MAX_SLOT, type CustomKeyInput, type CustomKeyItem } from '@/store/customKeys';
import { isOnboardSupported } from '@/store/profiles';
import { removeCustomKey, saveCustomKey } from './changes';
import { CustomKeyCard, LAST_DELAYED } from './CustomKeyCard';
import { CustomKeyDrawer } from './editor/CustomKeyDrawer';
import './customKey.css';

/**
 * Slots are counted from 0, so there is one more of them than the highest number: a highest slot
 * of 255 would make 256.
 */
const CAPACITY = CUSTOM_KEY_MAX_SLOT + 1;
/**
 * One collator for all comparisons. Its locale is fixed, so the order of names does not change
 * with the language shown.
 */
const byName = new Intl.Collator('zh-Hans-CN');

const orders = {
  // Newest first: with 200 for `a` and 100 for `b` the result is -100, and `a` comes first. A key
  // without a time counts as 0 and goes behind those that have one.
  updatedDesc: (a: CustomKeyItem, b: CustomKeyItem) => (b.updatedAt ?? 0) - (a.updatedAt ?? 0),
  nameAsc: (a: CustomKeyItem, b: CustomKeyItem) => byName.compare(a.name, b.name),
};
type Order = keyof typeof orders;

/** The keys that open an address or a program: made, changed and deleted here. */
export default function CustomKeyPage() {
  const { t } = useTranslation();
  const productId = useActiveProductId();
  // May be undefined; the empty state asks for `items` besides a count of 0, so it doesn't claim
  // that there are no keys before they are there.
  const items = useCustomKeys(productId);
  const filter = useCustomKeyFilter(items);
  const [order, setOrder] = useState<Order>('updatedDesc');
  // `toSorted` makes a new array and leaves the filter's own as it is.
  const sorted = useMemo(() => filter.found.toSorted(orders[order]), [filter.found, order]);
  // Hundreds of cards come in behind what the user does meanwhile.
  const shown = useDeferredValue(sorted, []);
  // `about` becomes the drawer's props, and `key` mounts it anew, which it needs because it reads
  // `initial` only when it mounts.
  const { show: openEditor, ...editor } = useOpening<{ initial?: CustomKeyItem }>();
  const deletion = useOpening<CustomKeyItem>();
  // `leave` gets the key to mark and the removal to run; a card whose key is in `leaving` is told
  // so.
  const { chosen: leaving, choose: leave } = useChoices<string, 'deleted'>();

  const deletionText = isOnboardSupported(productId) ? 'descriptionOnboard' : 'description';
  // Counted from `items`, not `found`: the limit and the empty state must not depend on the
  // filter.
  const count = filter.items.length;
  // Only making a key is stopped by the limit. With all slots in use, existing ones can still be
  // edited, as `edit` doesn't come through here.
  const create = () => {
    if (count >= CAPACITY) appToast.error('toast.customKeyLimitReached');
    else openEditor({});
  };
  const save = async (input: CustomKeyInput) => {
    // The key being edited, or undefined for a new one; `saveCustomKey` gets it along with the
    // input.
    const initial = editor.about?.initial;
    const isDone = await saveCustomKey(productId, input, initial);
    // Whoever makes a key wants to see it.
    if (isDone && !initial) filter.clear();
    // The drawer closes on true, and on false stays open with its draft.
    return isDone;
  };
  // Stays the same function as long as `openEditor` does, so the cards don't get a new `onEdit`
  // with each render of the page.
  const edit = useCallback((initial: CustomKeyItem) => openEditor({ initial }), [openEditor]);
  // Shown in the header and again in the empty state. While there are no keys, the header's button
  // takes the 'card' look and leaves 'primary' to the other one.
  const newButton = (look: Pick<ButtonProps, 'look' | 'size'>) => (
    <Button {...look} disabled={!productId} onClick={create}>
      <Plus />
      {t('keyboardDriver.customKey.newButton')}
    </Button>
  );
  // What is empty is decided by `sorted`, while the grid draws `shown`, which starts as an empty
  // list and may lag behind. The cards' index stops at `LAST_DELAYED`, however long the list is.
  return (
    <div className="custom-keys">
      <header>
        <div>
          <h1>{t('keyboardDriver.customKey.title')}</h1>
          <p>{t('keyboardDriver.customKey.subtitle')}</p>
        </div>
        <Badge>{filter.isActive ? `${sorted.length} / ${count} · ${CAPACITY}` : `${count}/${CAPACITY}`}</Badge>
        {newButton({ look: count ? 'primary' : 'card' })}
      </header>
      {count > 0 && (
        <div className="filters">
          <CustomKeyFilters filter={filter} texts="keyboardDriver.customKey" />
          <Select
            className="ml-auto"
            name={t('keyboardDriver.customKey.sort.ariaLabel')}
            value={order}
            onValueChange={setOrder}
            options={(['updatedDesc', 'nameAsc'] as const).map((value) => ({
              value,
              label: t(`keyboardDriver.customKey.sort.${value}`),
            }))}
          />
        </div>
      )}
      {items && count === 0 && (
        <EmptyState
          icon={<AppWindow />}
          title={t('keyboardDriver.customKey.empty.title')}
          about={t('keyboardDriver.customKey.empty.description')}
          actions={newButton({ look: 'primary', size: 'lg' })}
        />
      )}
      {count > 0 && sorted.length === 0 && (
        <EmptyState
          icon={<SearchX />}
          title={t('keyboardDriver.customKey.filteredEmpty.title')}
          about={t('keyboardDriver.customKey.filteredEmpty.description')}
          actions={
            <Button size="lg" onClick={filter.clear}>{t('keyboardDriver.customKey.filteredEmpty.clearFilters')}</Button>
          }
        />
      )}
      {sorted.length > 0 && (
        <div className="grid-of-keys">
          {shown.map((item, index) => (
            <CustomKeyCard
              key={item.key}
              item={item}
              index={Math.min(index, LAST_DELAYED)}
              leaving={leaving.has(item.key)}
              onEdit={edit}
              onDelete={deletion.show}
            />
          ))}
        </div>
      )}
      {editor.about && (
        <CustomKeyDrawer
          key={editor.key}
          {...editor.about}
          open={editor.open}
          onClose={editor.close}
          usedSlotCount={count}
          onSubmit={save}
        />
      )}
      <ConfirmDialog
        danger
        open={deletion.open}
        onOpenChange={deletion.close}
        title={t('keyboardDriver.customKey.delete.title')}
        about={t(`keyboardDriver.customKey.delete.${deletionText}`, { name: deletion.about?.name })}
        cancel={t('keyboardDriver.customKey.delete.cancel')}
        act={t('keyboardDriver.customKey.delete.confirm')}
        onAct={() => leave([deletion.about!.key], 'deleted', () => removeCustomKey(productId, deletion.about!))}
      />
    </div>
  );
}
