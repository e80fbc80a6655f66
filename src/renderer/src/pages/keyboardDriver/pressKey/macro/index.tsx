/*
 * Shows the macros as buttons and handles recording, binding and clearing them, each through a
 * dialog or drawer drawn from its own `about`. A bind runs from `beginBind`, which reads how the
 * key plays the macro now, through the dialog to `applyTo` and `applyHongMacroMapping`. Actions
 * that the drawer returns on closing wait in `left`, filed by profile, slot and content, until the
 * same macro is edited again.
 */
import { useEffect, useEffectEvent, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { ConfirmDialog } from '@/components/ui';
import { useOpening } from '@/hooks/useOpening';
import { useQuestion } from '@/hooks/useQuestion';
import { useKeyboardStore, useOnBoardStore } from '@/store/device';
import { tell } from '@/store/edits';
import { ensureRemapTargetNotAdvancedKey } from '@/store/keymap';
import type { HongMacroAction, HongMacroItem } from '@shared/keyboard';
import { useApplyAction } from '../keyAction';
import { applyHongMacroMapping, bindAt, clearMacro, type MacroBind } from './binding';
import { HongButton } from './HongButton';
import { HongDrawer } from './HongDrawer';
import { HongMacroBindDialog } from './HongMacroBindDialog';
import { useMacros } from './useMacros';
import './macro.css';

interface PendingBind {
  targetIndex: number;
  item: HongMacroItem;
  /** How the key plays it already. */
  initial: MacroBind;
}

/** A macro as the keyboard's profile has it. */
const nameOf = (slot: number, { option }: HongMacroItem) =>
  JSON.stringify([useOnBoardStore.getState().onboardIndex, slot, option]);

/** The macros of the connected keyboard: recorded here, then put on keys. */
export default function HongKeys() {
  const { t } = useTranslation();
  // Until `isRead` the list is inert, so no slot can be edited, bound or cleared too early.
  const { macros, isRead } = useMacros();
  // `name` is the entry of `left` under which `onClose` files the actions that the drawer returns.
  const recorder = useOpening<{ item: HongMacroItem; slot: number; left?: HongMacroAction[]; name: string }>();
  /** What the keyboard had no room for: it is there again when another macro has been cleared. */
  const left = useRef(new Map<string, HongMacroAction[] | undefined>());
  const { applyTo } = useApplyAction();
  // The mapping is written for the index that `applyTo` gives to `apply`, not for `targetIndex`
  // directly.
  const binding = useQuestion(({ targetIndex, item }: PendingBind, bind: MacroBind) =>
    applyTo(targetIndex, { apply: (index) => applyHongMacroMapping(index, item, bind) })
  );
  // The actions known when the question was asked go along with the slot; `clearMacro` passes them
  // to `putMacro` as `saw`.
  const deletion = useQuestion<{ item: HongMacroItem; slot: number }>(({ item, slot }) =>
    tell(clearMacro(slot, item.option), {
      log: '[Macro] 清除宏失败:',
      failure: 'toast.syncDeviceFailed',
      success: { text: 'toast.clearedAndSynced' },
    })
  );
  // An effect event sees the latest render, so the subscription below can be made once and still
  // cancel the current question.
  const cancelBind = useEffectEvent(binding.dialog.onOpenChange);

  // A place on one layer is another key on the next.
  useEffect(() => useKeyboardStore.subscribe((now, before) => {
    // The store reports changes of other fields as well; without this comparison those would
    // cancel the question too.
    if (now.currentLayer !== before.currentLayer) cancelBind();
  }), []);

  const editMacro = (item: HongMacroItem, slot: number) => {
    // Worked out once per opening: should the profile change while the drawer is open, its actions
    // are still filed under the macro that was edited.
    const name = nameOf(slot, item);
    recorder.show({ item, slot, name, left: left.current.get(name) });
  };
  const beginBind = (targetIndex: number, item: HongMacroItem) => {
    if (!ensureRemapTargetNotAdvancedKey(targetIndex)) return;
    // A key that already plays this macro 3 times opens the dialog on the count tab with 3.
    binding.ask({ targetIndex, item, initial: bindAt(targetIndex, item) });
  };
  // Deleted macros are skipped inside `map`, not filtered out before, because `slot` is the
  // position in the whole list: with slot 0 deleted, the first button still stands for slot 1.
  return (
    <section className="macro-panel">
      <h2>{t('keyboardDriver.pressKey.macro.guideTitle')}</h2>
      <ol>
        {t('keyboardDriver.pressKey.macro.guideSteps', { returnObjects: true }).map((step) => (
          <li key={step}>{step}</li>
        ))}
      </ol>
      <h3>{t('keyboardDriver.pressKey.macro.addedListLabel')}</h3>
      <div className="flex flex-wrap gap-2" inert={!isRead}>
        {macros.map((item, slot) =>
          !item.isDelete && (
            <HongButton
              key={item.key || slot}
              item={item}
              editIndex={slot}
              onEdit={() => editMacro(item, slot)}
              onBind={(targetIndex) => beginBind(targetIndex, item)}
              onClearRecording={() => deletion.ask({ item, slot })}
            />
          )
        )}
      </div>
      {recorder.about && (
        <HongDrawer
          key={recorder.key}
          {...recorder.about}
          open={recorder.open}
          onClose={(actions) => {
            // Without actions this stores undefined, which replaces an earlier draft.
            left.current.set(recorder.about!.name, actions);
            recorder.close();
          }}
        />
      )}
      {binding.about && (
        <HongMacroBindDialog
          key={binding.key}
          name={binding.about.item.name}
          initial={binding.about.initial}
          {...binding.dialog}
        />
      )}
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
