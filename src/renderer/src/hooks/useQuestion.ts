import { useEffect, useEffectEvent } from 'react';
import { useOnBoardStore } from '@/store/device';
import { type EditTarget, editTarget, withTarget } from '@/store/edits';
import { useOpening } from './useOpening';

/** What its dialog is given. */
export type Question = ReturnType<typeof useQuestion>['dialog'];

/**
 * A question about what the keyboard holds, and what a yes does: `dialog` is for a `ConfirmDialog`. It is withdrawn when
 * the keyboard goes over to another profile of its own, which a yes that comes first does not reach either.
 */
export function useQuestion<T = void, Done = unknown, Answer extends unknown[] = []>(
  act: (about: T, ...answer: Answer) => Done,
  onClose?: () => void,
) {
  const { show, close, open, about: asked, key } = useOpening<{ about: T; target?: EditTarget }>();
  const withdraw = () => {
    close();
    onClose?.();
  };
  const hearOfAnother = useEffectEvent(withdraw);
  useEffect(() => useOnBoardStore.subscribe((now, before) => {
    if (now.onboardIndex !== before.onboardIndex) hearOfAnother();
  }), []);
  return {
    key,
    about: asked?.about,
    ask: (about: T) => show({ about, target: editTarget() }),
    dialog: {
      open,
      onOpenChange: withdraw,
      onAct: (...answer: Answer) => withTarget(asked!.target, () => act(asked!.about, ...answer)),
    },
  };
}
