/*
 * Edits a draft of one custom key in a drawer and hands the checked result to `onSubmit`. The
 * sections get the draft and report changes back, which also clear the error of the field
 * concerned. Saving is a request first: the button or Enter sets `isWanted`, and an effect submits
 * once no choice is being read any more. Choices that take a while go through `read`, which counts
 * them and withdraws the request when one fails.
 */
import { type KeyboardEvent, useEffect, useEffectEvent, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Badge, Button, Sheet, TextField } from '@/components/ui';
import { appToast } from '@/locales/appToast';
import type { CustomKeyInput, CustomKeyItem } from '@/store/customKeys';
import { tell } from '@/store/edits';
import { CoverSection } from './CoverSection';
import { checkDraft, draftOf, isSameDraft, MAX_NAME_LENGTH, type Read, withApp } from './draft';
import { FieldError, Section } from './Section';
import { TargetSection } from './TargetSection';
import './editor.css';

interface CustomKeyDrawerProps {
  /** The custom key to change; a new one without it. */
  initial?: CustomKeyItem;
  /**
   * Only shown, in the badge of a new key; the limit itself is checked before the drawer opens.
   */
  usedSlotCount: number;
  open: boolean;
  onClose: () => void;
  /** The drawer stays open with everything in it after `false`. */
  onSubmit: (input: CustomKeyInput) => Promise<boolean>;
}

/** Asks what a custom key opens, what it is called and how it looks. */
export function CustomKeyDrawer({ initial, usedSlotCount, open, onClose, onSubmit }: CustomKeyDrawerProps) {
  const { t } = useTranslation();
  // Has no setter, so it stays what the drawer started with and unsaved changes can be told from
  // it. A later `initial` is not taken over: another key needs a new mount.
  const [stored] = useState(() => draftOf(initial));
  const [draft, setDraft] = useState(stored);
  // Both are set together by `submit`; a change to a field clears its own flag at once, without
  // checking the new value.
  const [invalid, setInvalid] = useState({ name: false, target: false });
  const [submitting, setSubmitting] = useState(false);
  /** How many choices are still being read. What is saved waits for them. */
  const [reading, setReading] = useState(0);
  // The wish to save, which may have to wait for `reading` to come down to 0.
  const [isWanted, setIsWanted] = useState(false);

  // Merges into the latest draft, not the one of this render: a picture that is ready late must
  // not undo a name typed meanwhile.
  const change = (part: Partial<typeof draft>) => setDraft((shown) => ({ ...shown, ...part }));
  const mend = (field: keyof typeof invalid) => setInvalid((shown) => ({ ...shown, [field]: false }));

  // An effect event sees the draft, `open` and `onSubmit` of the latest render, though the effect
  // that calls it depends on `isWanted` and `reading` alone.
  const submit = useEffectEvent(async () => {
    // Taken back before the checks: if it stayed true after a refusal, the next click would change
    // nothing and the effect would not run again.
    setIsWanted(false);
    // The drawer may have been closed while the request waited; then nothing is saved.
    if (!open) return;
    const { input, nameInvalid, targetInvalid } = checkDraft(draft);
    setInvalid({ name: nameInvalid, target: targetInvalid });
    if (nameInvalid || targetInvalid) return appToast.error('toast.completeNameAndTarget');
    setSubmitting(true);
    const done = await onSubmit(input);
    setSubmitting(false);
    if (done) onClose();
  });
  // With two choices being read, `reading` goes 2, 1, 0, and a request made meanwhile is submitted
  // at 0.
  useEffect(() => {
    if (isWanted && !reading) void submit();
  }, [isWanted, reading]);

  const read: Read = async (choice, telling) => {
    // Counted before the first `await`, so a click right after the choice already waits for it.
    setReading((count) => count + 1);
    // The user sees what the key would lack, and decides anew.
    if (!await tell(choice, telling)) setIsWanted(false);
    // Comes after the request is withdrawn; the other way round, the effect could see 0 with the
    // wish still there and save without the choice.
    setReading((count) => count - 1);
  };
  const submitByEnter = ({ key, nativeEvent }: KeyboardEvent) => {
    // An Enter that only confirms the text of an input method must not save.
    if (key === 'Enter' && !nativeEvent.isComposing && !submitting) setIsWanted(true);
  };
  const busy = isWanted || submitting;
  const mode = initial ? 'edit' : 'create';
  return (
    <Sheet
      open={open}
      onOpenChange={onClose}
      keeps={reading > 0 || !isSameDraft(draft, stored)}
      held={submitting}
      className="custom-key-editor"
      title={<>{t(`keyboardDriver.customKey.drawer.${mode}Title`)}{!initial && <Badge>{usedSlotCount}/256</Badge>}</>}
      about={t(`keyboardDriver.customKey.drawer.${mode}Description`)}
      actions={
        <>
          <Button disabled={submitting} onClick={onClose}>{t('keyboardDriver.customKey.drawer.cancel')}</Button>
          <Button look="primary" busy={busy} onClick={() => setIsWanted(true)}>
            {t(`keyboardDriver.customKey.drawer.${busy ? 'saving' : initial ? 'save' : 'create'}`)}
          </Button>
        </>
      }
    >
      <Section title={t('keyboardDriver.customKey.drawer.name.section')} htmlFor="custom-key-name">
        <TextField
          id="custom-key-name"
          maxLength={MAX_NAME_LENGTH}
          aria-invalid={invalid.name}
          aria-describedby="custom-key-name-error"
          value={draft.name}
          placeholder={t('keyboardDriver.customKey.drawer.name.placeholder')}
          onKeyDown={submitByEnter}
          onValueChange={(name) => {
            change({ name });
            mend('name');
          }}
        />
        {invalid.name
          ? <FieldError id="custom-key-name-error">{t('keyboardDriver.customKey.drawer.name.error')}</FieldError>
          : <p className="ui-help">{t('keyboardDriver.customKey.drawer.name.hint')}</p>}
      </Section>
      <TargetSection
        draft={draft}
        invalid={invalid.target}
        onTypeChange={(type) => {
          change({ type });
          mend('target');
        }}
        onUrlKeyDown={submitByEnter}
        onUrlChange={(url) => {
          change({ url });
          mend('target');
        }}
        onAppChange={(app) => {
          // Not `change`, since `withApp` has to compare the latest name and cover with the former
          // program before it replaces them.
          setDraft((shown) => withApp(shown, app));
          mend('target');
        }}
        read={read}
      />
      <CoverSection draft={draft} onChange={change} read={read} />
    </Sheet>
  );
}
