/*
 * Lists the combinations stored for the current product and lets the user create, edit and delete
 * them. The list comes from a live database query, so a saved change shows up without being passed
 * back. One `useOpening` drives the editor and another the delete dialog, each carrying the item
 * it is about. Writes go through `tell`, which is given the log text for a failure.
 */
import { useLiveQuery } from 'dexie-react-hooks';
import { Plus } from 'lucide-react';
import { useEffect } from 'react';
import { useTranslation } from 'react-i18next';
import { Button, ConfirmDialog } from '@/components/ui';
import { useOpening } from '@/hooks/useOpening';
import { useDeviceInfoStore } from '@/store/activeDevice';
import {
  type ComboKeyItem,
  deleteComboKey,
  ensureCompareKeysMigrated,
  isComboKeyItem,
  leavesKeys,
  saveComboKey,
} from '@/store/comboKeys';
import { db } from '@/store/database';
import { Refusal, tell } from '@/store/edits';
import { isOnboardSupported } from '@/store/profiles';
import { TileRow } from '../palettes/TileRow';
import { CompareKeyButton } from './CompareKeyButton';
import { CompareKeysDrawer } from './CompareKeysDrawer';
import './combo.css';

/**
 * Starts the migration for the product and reads its row independently of it; once the migration
 * writes, the live query runs again. While loading, or without a row, the list is empty. Entries
 * that fail `isComboKeyItem` are left out.
 */
function useComboKeys(productId: number): readonly ComboKeyItem[] {
  useEffect(() => {
    ensureCompareKeysMigrated(productId).catch((error) => console.error('[Combo] 迁移组合键失败:', error));
  }, [productId]);
  const row = useLiveQuery(() => db.compareKeysSettings.get(productId), [productId]);
  return row?.items.filter(isComboKeyItem) ?? [];
}

/**
 * A falsy result means that the combination was not stored. It is turned into a `Refusal`, so that
 * it takes the same way through `tell` as an error, but with its own text.
 */
async function save(productId: number, item: ComboKeyItem, edited?: ComboKeyItem) {
  if (!await saveComboKey(productId, item, edited)) throw new Refusal('toast.comboExists');
}

/** Combinations that the user put together for this keyboard model. */
export default function CompareKeys() {
  const { t } = useTranslation();
  const productId = useDeviceInfoStore((state) => state.deviceInfoData._productId);
  const items = useComboKeys(productId);
  // The item is wrapped in an object so that `{}` can mean a new combination: it is truthy, and
  // the drawer is rendered although nothing is being edited.
  const editor = useOpening<{ edited?: ComboKeyItem }>();
  const deletion = useOpening<ComboKeyItem>();
  const onKeys = isOnboardSupported(productId) ? 'descriptionOnboard' : 'descriptionOnKeys';
  // The plain text is used while no item is chosen or `leavesKeys` is false for it. Otherwise the
  // product decides between the onboard text and the other one.
  const deletionText = deletion.about && leavesKeys(deletion.about) ? onKeys : 'description';
  // A keyboard that has not told its model yet: what is made now would be no keyboard's.
  if (!productId) return null;
  // The drawer fills its draft only on mount, so it takes `editor.key`: a changed key mounts it
  // afresh. The row keys join main key and modifiers, because the main key alone need not be
  // unique.
  return (
    <>
      <Button onClick={() => editor.show({})}>
        <Plus />
        {t('keyboardDriver.pressKey.combo.createButton')}
      </Button>
      <h3 className="mt-5 mb-2.5 font-medium">{t('keyboardDriver.pressKey.combo.addedListLabel')}</h3>
      <TileRow>
        {items.map((item) => (
          <CompareKeyButton
            key={`${item.keydownCode} ${item.currentKey}`}
            item={item}
            onEdit={() => editor.show({ edited: item })}
            onDelete={() => deletion.show(item)}
          />
        ))}
      </TileRow>
      {editor.about && (
        <CompareKeysDrawer
          key={editor.key}
          {...editor.about}
          open={editor.open}
          onClose={editor.close}
          onSave={(item) =>
            void tell(save(productId, item, editor.about?.edited), {
              log: '[Combo] 保存组合键失败:',
              failure: 'toast.saveFailed',
            })}
        />
      )}
      <ConfirmDialog
        danger
        open={deletion.open}
        onOpenChange={deletion.close}
        title={t('keyboardDriver.pressKey.combo.deleteDialog.title')}
        about={t(`keyboardDriver.pressKey.combo.deleteDialog.${deletionText}`)}
        cancel={t('common.cancel')}
        act={t('common.confirm')}
        onAct={() => tell(deleteComboKey(productId, deletion.about!), { log: '[Combo] 删除组合键失败:' })}
      />
    </>
  );
}
