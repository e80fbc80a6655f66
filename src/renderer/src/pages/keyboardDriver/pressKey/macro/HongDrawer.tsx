/*
 * Edits one macro as a list of actions and writes it to the keyboard. Keys from the recorder, a
 * loaded file and the rows of `ActionList` all end in the `actions` state; `save` stops the
 * recorder, writes the result to the slot and closes only if that succeeded. After a refused
 * write, closing hands the actions to the parent, which can pass them back as `left`. Nothing is
 * written before a save, so closing otherwise drops the changes.
 */
import { Circle, Eraser, FileUp, Keyboard, Square } from 'lucide-react';
import { type MouseEvent, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Button, Select, Sheet } from '@/components/ui';
import { appToast } from '@/locales/appToast';
import { ownText } from '@/locales/ownTexts';
import { tell } from '@/store/edits';
import { writeMacro } from '@/store/macros';
import type { HongMacroAction, HongMacroItem } from '@shared/keyboard';
import { ActionList } from './ActionList';
import { readMacroFile } from './macroFile';
import { MAX_DELAY, useKeyRecorder, withKey } from './recording';
import { WholeNumberField } from './WholeNumberField';

interface HongDrawerProps {
  item: HongMacroItem;
  /** Its place in the list, which is its place in the keyboard too. */
  slot: number;
  /** What was left of the last time. */
  left?: HongMacroAction[];
  open: boolean;
  /** Told what the keyboard did not take, if anything. */
  onClose: (left?: HongMacroAction[]) => void;
}

/** Records a macro, from real keys or a file, and saves it to the keyboard. */
export function HongDrawer({ item, slot, left, open, onClose }: HongDrawerProps) {
  const { t } = useTranslation();
  // Read on mount only: a later change of `left` or `item` does not reach the list, so another
  // macro needs a fresh mount.
  const [actions, setActions] = useState<HongMacroAction[]>(left ?? item.option);
  const [isFixed, setFixed] = useState(false);
  const [interval, setInterval] = useState(1);
  const [isSaving, setSaving] = useState(false);
  // Something left over is itself the sign of a refused write, since `close` hands over actions in
  // no other case.
  const [isRefused, setRefused] = useState(left !== undefined);
  /** Whether a key ended the last recording: nothing else says that it was held for long enough. */
  const [isEnded, setEnded] = useState(false);
  const fixed = isFixed ? interval : undefined;
  /** What there was before the last key: the one that ends a recording is no part of it. */
  const former = useRef(actions);
  const recorder = useKeyRecorder(
    (key) =>
      setActions((shown) => {
        former.current = shown;
        return withKey(shown, key, fixed);
      }),
    () => {
      // `stop` is declared further down, which works because this runs only after the render. If A
      // and B were there before the ending key, `former` holds just A and B, and the list goes
      // back to them.
      stop(former.current);
      setEnded(true);
    },
  );
  const { isRecording } = recorder;
  const files = useRef<HTMLInputElement>(null);
  // Compared by identity, so an edit that is undone by hand still counts as a change. Two empty
  // lists don't, as after clearing a macro that had no actions.
  const isChanged = actions !== item.option && actions.length + item.option.length > 0;
  const state = isEnded && ownText('recordingEnded') || isRefused && actions.length > 0 && ownText('notSaved');

  const record = ({ currentTarget }: MouseEvent) => {
    recorder.start();
    setEnded(false);
    // A button with the focus would look as if it took the keys.
    currentTarget.closest<HTMLElement>('[role=dialog]')!.focus();
  };
  // The stop button calls this through an arrow function, or its click event would take the place
  // of `recorded`.
  const stop = (recorded = actions) => {
    // Keys that the recorder gives back on stopping still belong to the macro, so they are added
    // here. The result is returned as well, because `actions` changes only with the next render
    // and `close` and `save` need it at once.
    const whole = recorder.stop().reduce((all, key) => withKey(all, key, fixed), recorded);
    setActions(whole);
    return whole;
  };
  const close = () => {
    const whole = stop();
    onClose(isRefused && whole.length > 0 ? whole : undefined);
  };
  // What the recorder gives back is ignored here, so that none of its keys outlives the clearing.
  const clear = () => {
    recorder.stop();
    setActions([]);
  };
  const load = async (input: HTMLInputElement) => {
    const [file] = input.files ?? [];
    // Emptied so that choosing the same file again fires another change event. The file is taken
    // out first, because this empties `files` too.
    input.value = '';
    if (file)
      await tell(readMacroFile(file).then(setActions), {
        log: '[Macro] 导入宏失败:',
        failure: 'toast.invalidMacroDataFormat',
      });
  };
  const save = async () => {
    if (!actions.length) return appToast.error('toast.recordMacroFirst');
    setSaving(true);
    // A recording that still runs ends here, and its last keys are part of what is written.
    const done = await tell(writeMacro(slot, stop(), item.option), {
      log: '[Macro] 保存宏失败:',
      failure: 'toast.syncDeviceFailed',
    });
    setSaving(false);
    setEnded(false);
    setRefused(!done);
    if (done) onClose();
  };

  const modes = [
    { value: false, label: t('keyboardDriver.pressKey.macro.drawer.intervalDefault') },
    { value: true, label: t('keyboardDriver.pressKey.macro.drawer.intervalFixed') },
  ];
  const intervalLabel = t('keyboardDriver.pressKey.macro.drawer.intervalLabel');
  return (
    <Sheet
      open={open}
      onOpenChange={close}
      close={t('common.close')}
      keeps={isRecording || isChanged}
      held={isSaving}
      className="macro-sheet"
      title={t('keyboardDriver.pressKey.macro.drawer.editTitle')}
      actions={
        <>
          <p className="ui-help flex-1 self-center" role="status">
            {isRecording ? ownText('endRecording') : state}
          </p>
          <Button look="primary" busy={isSaving} onClick={save}>
            {t('keyboardDriver.pressKey.macro.drawer.save')}
          </Button>
        </>
      }
    >
      <div className="macro-tools">
        {isRecording
          ? (
            <Button size="sm" look="danger" onClick={() => stop()}>
              <Square size={14} />
              {t('keyboardDriver.pressKey.macro.drawer.stopRecord')}
            </Button>
          )
          : (
            <Button size="sm" onClick={record}>
              <Circle size={14} />
              {t('keyboardDriver.pressKey.macro.drawer.startRecord')}
            </Button>
          )}
        <Button size="sm" onClick={clear}>
          <Eraser size={14} />
          {t('keyboardDriver.pressKey.macro.drawer.clearKeys')}
        </Button>
        <Button size="sm" onClick={() => files.current?.click()}>
          <FileUp size={14} />
          {t('keyboardDriver.pressKey.macro.drawer.importMacro')}
        </Button>
        <input ref={files} type="file" accept=".json" hidden onChange={({ target }) => load(target)} />
      </div>
      <div className="flex min-h-8 items-center gap-2">
        <span className="font-medium">{intervalLabel}</span>
        <Select
          size="sm"
          name={intervalLabel}
          value={isFixed}
          onValueChange={setFixed}
          options={modes}
          placeholder={t('keyboardDriver.pressKey.macro.drawer.intervalPlaceholder')}
        />
        {isFixed && (
          <WholeNumberField
            name={t('keyboardDriver.pressKey.macro.drawer.intervalFixed')}
            unit="ms"
            max={MAX_DELAY}
            value={interval}
            onValueChange={setInterval}
            className="w-28"
          />
        )}
      </div>
      <ActionList actions={actions} onChange={setActions} />
      {actions.length === 0 && (
        <p className="macro-empty">
          <Keyboard size={28} />
          {t(`keyboardDriver.pressKey.macro.drawer.${isRecording ? 'emptyRecording' : 'emptyImported'}`)}
        </p>
      )}
    </Sheet>
  );
}
