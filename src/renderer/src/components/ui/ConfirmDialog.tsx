import { AlertDialog } from 'radix-ui';
import { type MouseEvent, type ReactNode, useEffect, useEffectEvent, useState } from 'react';
import { Button } from './Button';
import { useLanguageAround } from './InLanguage';
import { containedEvents } from './overlays';
import { outcome } from './useChoice';
import { useFocusReturn } from './useFocusReturn';

interface ConfirmDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /** A question. */
  title: ReactNode;
  about: ReactNode;
  cancel: ReactNode;
  /** A button for another way out, between the two. */
  instead?: ReactNode;
  /** The act, named by its verb, and what it reads while it works. */
  act: ReactNode;
  working?: ReactNode;
  /** Only for what cannot be undone. */
  danger?: boolean;
  /** A press beside it means no. */
  dismissible?: boolean;
  /** The dialog stays until this ends. It also stays after `false` or an error, for another try. */
  onAct: () => unknown;
  children?: ReactNode;
}

const withdrawals = new Set<() => void>();

/** For whoever takes away what is asked about. A question whose page is only hidden waits for it. */
export const withdrawQuestions = () => withdrawals.forEach((withdraw) => withdraw());

function useWithdrawal(isOpen: boolean, close: () => void) {
  const withdraw = useEffectEvent(close);
  useEffect(() => {
    if (!isOpen) return undefined;
    const leave = () => withdraw();
    withdrawals.add(leave);
    return () => void withdrawals.delete(leave);
  }, [isOpen]);
}

/** A press beside the question changes nothing: Enter still answers it. */
const keepFocus = (event: MouseEvent) => event.preventDefault();

export function ConfirmDialog(props: ConfirmDialogProps) {
  const { open, onOpenChange, title, about, cancel, instead, act, working = act, danger, onAct, children } = props;
  const [busy, setBusy] = useState(false);
  const focusReturn = useFocusReturn();
  const lang = useLanguageAround();

  useWithdrawal(open, () => onOpenChange(false));

  const run = async () => {
    setBusy(true);
    const done = await outcome(onAct());
    setBusy(false);
    if (done) onOpenChange(false);
  };

  return (
    <AlertDialog.Root open={open} onOpenChange={(next) => !busy && onOpenChange(next)}>
      <AlertDialog.Portal>
        <AlertDialog.Overlay
          className="ui-scrim"
          {...containedEvents}
          onMouseDown={keepFocus}
          onClick={(event) => {
            containedEvents.onClick(event);
            if (props.dismissible && !busy) onOpenChange(false);
          }}
        />
        <AlertDialog.Content className="ui-dialog" lang={lang} inert={!open} {...focusReturn} {...containedEvents}>
          <AlertDialog.Title className="title">{title}</AlertDialog.Title>
          <AlertDialog.Description className="about">{about}</AlertDialog.Description>
          {children && <div className="body">{children}</div>}
          <div className="acts">
            <AlertDialog.Cancel asChild>
              <Button disabled={busy}>{cancel}</Button>
            </AlertDialog.Cancel>
            {instead}
            <Button look={danger ? 'danger' : 'primary'} busy={busy} onClick={run}>
              {busy ? working : act}
            </Button>
          </div>
        </AlertDialog.Content>
      </AlertDialog.Portal>
    </AlertDialog.Root>
  );
}
