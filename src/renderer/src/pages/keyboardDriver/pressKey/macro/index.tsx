import { useEffect, useEffectEvent } from 'react';
import { useTranslation } from 'react-i18next';
import { ConfirmDialog } from '@/components/ui';
import { useOpening } from '@/hooks/useOpening';
import { useQuestion } from '@/hooks/useQuestion';
import { useKeyboardStore } from '@/store/device';
import { tell } from '@/store/edits';
import { ensureRemapTargetNotAdvancedKey } from '@/store/keymap';
import { writeMacro } from '@/store/macros';
import { type HongMacroItem, macroSlotFromItem } from '@shared/keyboard';
import { useApplyAction } from '../keyAction';
import { applyHongMacroMapping, ensureRecorded, type MacroBind, restoreMacroSlotBindingsToDefault } from './binding';
import { HongButton } from './HongButton';
import { HongDrawer } from './HongDrawer';
import { HongMacroBindDialog } from './HongMacroBindDialog';
import { useMacros } from './useMacros';
import './macro.css';

/** A key that still names the macro would play nothing. That it could not be freed keeps no macro alive, but is told. */
async function clearRecording(item: HongMacroItem, position: number) {
  const slot = macroSlotFromItem(item);
  const clear = async () => {
    const freed = slot === undefined ? undefined : restoreMacroSlotBindingsToDefault(slot);
    const ends = await Promise.allSettled([freed, writeMacro(position, [], item.option)]);
    for (const end of ends) if (end.status === 'rejected') throw end.reason;
  };
  await tell(clear(), {
    log: '[Macro] 清除宏失败:',
    failure: 'toast.syncDeviceFailed',
    success: { text: 'toast.clearedAndSynced' },
  });
}

interface PendingBind {
  targetIndex: number;
  item: HongMacroItem;
}

/** The macros of the connected keyboard: recorded here, then put on keys. */
export default function HongKeys() {
  const { t } = useTranslation();
  const macros = useMacros();
  const recorder = useOpening<{ item: HongMacroItem; slot: number }>();
  const { applyTo } = useApplyAction();
  const binding = useQuestion(({ targetIndex, item }: PendingBind, bind: MacroBind) =>
    applyTo(targetIndex, { apply: (index) => applyHongMacroMapping(index, item, bind) })
  );
  const deletion = useQuestion<{ item: HongMacroItem; slot: number }>(({ item, slot }) => clearRecording(item, slot));
  const cancelBind = useEffectEvent(binding.dialog.onOpenChange);

  // A place on one layer is another key on the next.
  useEffect(() => useKeyboardStore.subscribe((now, before) => {
    if (now.currentLayer !== before.currentLayer) cancelBind();
  }), []);

  const beginBind = (targetIndex: number, item: HongMacroItem) => {
    if (ensureRecorded(item) && ensureRemapTargetNotAdvancedKey(targetIndex)) binding.ask({ targetIndex, item });
  };
  return (
    <section className="macro-panel">
      <h2>{t('keyboardDriver.pressKey.macro.guideTitle')}</h2>
      <ol>
        {t('keyboardDriver.pressKey.macro.guideSteps', { returnObjects: true }).map((step) => (
          <li key={step}>{step}</li>
        ))}
      </ol>
      <h3>{t('keyboardDriver.pressKey.macro.addedListLabel')}</h3>
      <div className="flex flex-wrap gap-2">
        {macros.map((item, slot) =>
          !item.isDelete && (
            <HongButton
              key={item.key || slot}
              item={item}
              editIndex={slot}
              onEdit={() => recorder.show({ item, slot })}
              onBind={(targetIndex) => beginBind(targetIndex, item)}
              onClearRecording={() => deletion.ask({ item, slot })}
            />
          )
        )}
      </div>
      {recorder.about && (
        <HongDrawer key={recorder.key} {...recorder.about} open={recorder.open} onClose={recorder.close} />
      )}
      {binding.about && <HongMacroBindDialog key={binding.key} name={binding.about.item.name} {...binding.dialog} />}
      <ConfirmDialog
        {...deletion.dialog}
        danger
        title={t('keyboardDriver.pressKey.macro.menu.deleteDialog.title')}
        about={t('keyboardDriver.pressKey.macro.menu.deleteDialog.description', { name: deletion.about?.item.name })}
        cancel={t('keyboardDriver.pressKey.macro.menu.deleteDialog.cancel')}
        act={t('keyboardDriver.pressKey.macro.menu.deleteDialog.confirm')}
      />
    </section>
  );
}
