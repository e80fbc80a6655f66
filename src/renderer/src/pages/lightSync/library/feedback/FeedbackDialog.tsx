/*
 * Takes a message to the makers, with a type, a text and some images, and sends it as a form. The
 * types come from outside and are loaded when the dialog opens; until the user picks one, the
 * first of the list counts as chosen. Sending checks text, type and session in that order, and
 * only then holds the dialog. After a failure everything typed remains.
 */
import { useEffect, useState } from 'react';
import { useNavigate } from 'react-router';
import { buildSubmitFeedBackFormData, type FeedBackType, submitFeedBack } from '@/apis/service';
import { useAskingAgain } from '@/components/lists';
import { Button, Choices, Dialog, Field, OptionTile } from '@/components/ui';
import { FEEDBACK_MAX_IMAGES } from '@/data/materials';
import { appToast } from '@/locales/appToast';
import { askToSignIn, useUserStore } from '@/store/user';
import { isTold } from '../model/acts';
import { texts } from '../texts';
import { ImageSlots } from './ImageSlots';
import type { FeedbackTypes } from './useFeedbackTypes';
import './feedbackDialog.css';

const t = texts.feedbackDialog;
const MAX_LENGTH = 100;
/**
 * One null for each free slot, so the array has its full length from the start and a slot is found
 * by its index.
 */
const noImages: readonly null[] = Array.from({ length: FEEDBACK_MAX_IMAGES }, () => null);

interface FeedbackDialogProps {
  types: FeedbackTypes;
  onClose: () => void;
}

function TypeChoice({ types: { list, isLoading, failure, load }, value, onChange }: {
  types: FeedbackTypes;
  value: FeedBackType['id'] | null;
  onChange: (id: FeedBackType['id']) => void;
}) {
  // Passes true to load, unlike the retry button; the hook gets the failure to decide when to ask
  // again.
  useAskingAgain(failure, () => load(true));
  if (!list.length) {
    return isLoading ? <p className="ui-help">{t.loading}</p> : (
      <p className="ui-help flex items-center gap-2">
        {t.noTypes}
        <Button size="sm" onClick={() => load()}>{t.retry}</Button>
      </p>
    );
  }
  return (
    <Choices name={t.type} value={value} onValueChange={onChange}>
      {list.map(({ id, name }) => <OptionTile key={id} value={id}>{name}</OptionTile>)}
    </Choices>
  );
}

/** A word to the makers. */
export function FeedbackDialog({ types, onClose }: FeedbackDialogProps) {
  const navigate = useNavigate();
  const [chosen, setChosen] = useState<FeedBackType['id'] | null>(null);
  const [text, setText] = useState('');
  const [images, setImages] = useState<readonly (File | null)[]>(noImages);
  const [isSubmitting, setSubmitting] = useState(false);
  const { list, load } = types;
  // Derived on each render instead of stored, so the first type is chosen as soon as the list
  // arrives, and a choice by the user goes before it. Null means there is no type yet, and nothing
  // can be sent.
  const type = chosen ?? list[0]?.id ?? null;
  const feedBack = text.trim();
  // Runs again whenever load is another function, so load has to keep its identity between
  // renders.
  useEffect(() => load(), [load]);

  const handleFeedback = async () => {
    if (!feedBack) return appToast.error('toast.feedbackContentRequired');
    if (type === null) return appToast.error('toast.feedbackTypeRequired');
    // Read at the time of the press, so a session that ended while the dialog was open is noticed.
    const { isLogin, userInfo } = useUserStore.getState();
    if (!isLogin) return askToSignIn(navigate);
    setSubmitting(true);
    try {
      const form = buildSubmitFeedBackFormData({ type, feedBack, files: images });
      // A falsy answer is turned into an error, so that it takes the same way as a failed request:
      // it is logged, told and the dialog stays open.
      if (!await submitFeedBack(userInfo.id, form)) throw new Error('The service did not take it');
      appToast.success('toast.feedbackSubmitted', { type: list.find(({ id }) => id === type)?.name ?? t.otherType });
      onClose();
    } catch (error) {
      console.error('提交反馈失败:', error);
      if (!isTold(error)) appToast.error('toast.feedbackSubmitFailed');
    }
    // Reached after success and failure alike, since the catch lets nothing through.
    setSubmitting(false);
  };
  const actions = (
    <>
      <Button onClick={onClose}>{texts.cancel}</Button>
      <Button
        look="primary"
        busy={isSubmitting}
        disabled={!feedBack || type === null}
        onClick={() => void handleFeedback()}
      >
        {isSubmitting ? t.submitting : t.submit}
      </Button>
    </>
  );
  // Picking a type alone does not count as a start. The untrimmed text is compared, so even a
  // single blank does.
  const isStarted = text !== '' || images.some(Boolean);
  return (
    <Dialog
      open
      held={isSubmitting}
      keeps={isStarted}
      onOpenChange={onClose}
      title={t.title}
      about={t.about}
      close={texts.close}
      className="feedback-dialog"
      actions={actions}
    >
      <h3>{t.type}</h3>
      <TypeChoice types={types} value={type} onChange={setChosen} />
      <h3>{t.content}</h3>
      <Field className="w-full">
        <textarea
          rows={4}
          aria-label={t.content}
          placeholder={t.placeholder}
          maxLength={MAX_LENGTH}
          value={text}
          onChange={({ target }) => setText(target.value)}
        />
      </Field>
      <p className="typed">{text.length} / {MAX_LENGTH}</p>
      <h3>
        {t.images}
        <span className="ui-help">{t.limits}</span>
      </h3>
      <ImageSlots images={images} onChange={setImages} />
    </Dialog>
  );
}
