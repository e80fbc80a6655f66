/*
 * Lets the user choose whether a key plays its macro by a stop mode or a fixed number of times,
 * and passes the answer to `onAct` as a `MacroBind`. Each tab has its own state, so switching
 * between them loses neither choice, and `save` sends only the value of the tab that is open. The
 * dialog is held while `onAct` is pending.
 */
import { Info } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Button, Choices, Dialog, OptionTile, Tab, TabList, TabPanel, Tabs, Tooltip } from '@/components/ui';
import { type MacroBind, MAX_PLAY_COUNT, MIN_PLAY_COUNT, STOP_MODE_KEYS } from './binding';
import { WholeNumberField } from './WholeNumberField';

interface StopModeRadioRowProps {
  /**
   * Index in STOP_MODE_KEYS, which `tripletOf` puts into the third byte of the key's triplet.
   */
  value: number;
  id: string;
  label: string;
  tooltipText: string;
}

const StopModeRadioRow = ({ value, id, label, tooltipText }: StopModeRadioRowProps) => (
  <Tooltip tip={tooltipText}>
    <OptionTile id={id} value={value}>
      {label}
      <Info size={14} />
    </OptionTile>
  </Tooltip>
);

interface HongMacroBindDialogProps {
  /** Of the macro. */
  name: string;
  /** What is chosen at first. */
  initial: MacroBind;
  open: boolean;
  /**
   * `save` calls this too once a bind has succeeded, so it has to close the dialog.
   */
  onOpenChange: () => void;
  /** True when the keyboard has taken it. */
  onAct: (bind: MacroBind) => Promise<boolean>;
}

/** Asks how a key shall play its macro. */
export function HongMacroBindDialog({ name, initial, open, onOpenChange, onAct }: HongMacroBindDialogProps) {
  const { t } = useTranslation();
  // `initial` is read on the first render only: asking about another key needs a new instance,
  // which the owner gets by a new `key`.
  const [mode, setMode] = useState(initial.mode);
  // The tab that `initial` says nothing about starts at its lowest value: with { mode: 'count',
  // playCount: 5 } the stop tab begins at 0, the first stop mode.
  const [stopMode, setStopMode] = useState(initial.mode === 'stop' ? initial.stopMode : 0);
  const [playCount, setPlayCount] = useState(initial.mode === 'count' ? initial.playCount : MIN_PLAY_COUNT);
  // While this is true the number field gets no `onEnter`, so Enter cannot send a second bind
  // during the first.
  const [isSaving, setSaving] = useState(false);

  const save = async () => {
    setSaving(true);
    const done = await onAct(mode === 'stop' ? { mode, stopMode } : { mode, playCount });
    setSaving(false);
    // After a refusal the dialog stays open with the choice intact, so that it can be changed or
    // sent again.
    if (done) onOpenChange();
  };

  const tabs = {
    stop: t('keyboardDriver.pressKey.macro.bindDialog.tabStop'),
    count: t('keyboardDriver.pressKey.macro.bindDialog.tabCount'),
  };
  return (
    <Dialog
      open={open}
      onOpenChange={onOpenChange}
      held={isSaving}
      close={t('common.close')}
      className="macro-bind"
      title={t('keyboardDriver.pressKey.macro.bindDialog.titleWithName', { name })}
      about={t('keyboardDriver.pressKey.macro.bindDialog.description')}
      actions={
        <Button look="primary" busy={isSaving} onClick={save}>
          {t(`keyboardDriver.pressKey.macro.bindDialog.${isSaving ? 'saving' : 'save'}`)}
        </Button>
      }
    >
      <Tabs value={mode} onValueChange={setMode}>
        <TabList name={t('keyboardDriver.pressKey.macro.bindDialog.title')}>
          <Tab value="stop">{tabs.stop}</Tab>
          <Tab value="count">{tabs.count}</Tab>
        </TabList>
        <TabPanel value="stop">
          <h3>{tabs.stop}</h3>
          <Choices name={tabs.stop} value={stopMode} onValueChange={setStopMode} className="grid grid-cols-4 gap-2">
            {STOP_MODE_KEYS.map((key, value) => (
              <StopModeRadioRow
                key={key}
                value={value}
                id={`r${value + 1}`}
                label={t(`keyboardDriver.pressKey.macro.bindDialog.stopModes.${key}.label`)}
                tooltipText={t(`keyboardDriver.pressKey.macro.bindDialog.stopModes.${key}.tooltip`)}
              />
            ))}
          </Choices>
        </TabPanel>
        <TabPanel value="count">
          <label htmlFor="hong-macro-play-count">{t('keyboardDriver.pressKey.macro.bindDialog.playCountLabel')}</label>
          <WholeNumberField
            id="hong-macro-play-count"
            type="number"
            placeholder={`${MIN_PLAY_COUNT}–${MAX_PLAY_COUNT}`}
            max={MAX_PLAY_COUNT}
            value={playCount}
            onValueChange={setPlayCount}
            onEnter={isSaving ? undefined : save}
            className="w-28"
          />
        </TabPanel>
      </Tabs>
    </Dialog>
  );
}
