import { X } from 'lucide-react';
import { Dialog as Radix } from 'radix-ui';
import { type KeyboardEvent, type ReactNode, useLayoutEffect, useRef } from 'react';
import { IconButton } from './Button';
import { cn } from './cn';
import { useLanguageAround } from './InLanguage';
import { containedEvents, innermostEscapesFirst, shellIsInside } from './overlays';
import { useFocusReturn } from './useFocusReturn';

interface FrameProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  title: ReactNode;
  /** One paragraph under the title. */
  about?: ReactNode;
  /** Buttons at the bottom right: first what leaves, last what acts. */
  actions?: ReactNode;
  /** Names the button in the corner that closes it. Whatever has no button of its own to leave by needs one. */
  close?: string;
  /** Work that is not saved lies in it: neither Escape nor a press beside it throws that away. */
  keeps?: boolean;
  /** A save runs: nothing closes it. */
  held?: boolean;
  /** It asks for an answer: only its buttons and Escape close it. */
  alert?: boolean;
  className?: string;
  children?: ReactNode;
}

/**
 * The titles of all that is open with unsaved work, also on pages that are hidden. An editor on a page marks itself in the
 * same way. Answers to questions are no work.
 */
export const unsavedWork = () =>
  [...document.querySelectorAll('[data-unsaved] h2')].map(({ firstChild }) => firstChild?.textContent);

const holdOpen = (event: Event) => event.preventDefault();

/** Where the frame itself has the focus, nothing comes before it: the way back leads to its last button. */
function pressKey(event: KeyboardEvent<HTMLElement>) {
  const { key, shiftKey, target, currentTarget } = event;
  if (key === 'Tab' && shiftKey && target === currentTarget) {
    event.preventDefault();
    [...currentTarget.querySelectorAll<HTMLElement>('button:enabled')].at(-1)?.focus();
  }
  containedEvents.onKeyDown(event);
}

function Frame({ open, onOpenChange, close, keeps, held, alert, className, children, about }: FrameProps) {
  const focusReturn = useFocusReturn();
  const lang = useLanguageAround();
  const stays = keeps || held;
  return (
    <Radix.Root open={open} onOpenChange={onOpenChange}>
      <Radix.Portal>
        <Radix.Overlay className="ui-scrim" {...containedEvents} />
        <Radix.Content
          className={className}
          lang={lang}
          role={alert ? 'alertdialog' : 'dialog'}
          inert={!open}
          data-unsaved={(open && keeps && !held && !alert) || undefined}
          onEscapeKeyDown={stays ? holdOpen : innermostEscapesFirst}
          onPointerDownOutside={stays || alert ? holdOpen : shellIsInside}
          {...(about ? {} : { 'aria-describedby': undefined })}
          {...focusReturn}
          {...containedEvents}
          onKeyDown={pressKey}
        >
          {children}
          {close && (
            <Radix.Close asChild disabled={held}>
              <IconButton look="ghost" size="sm" name={close} tip={false} className="leave">
                <X />
              </IconButton>
            </Radix.Close>
          )}
        </Radix.Content>
      </Radix.Portal>
    </Radix.Root>
  );
}

const Head = ({ title, about }: Pick<FrameProps, 'title' | 'about'>) => (
  <>
    <Radix.Title className="title">{title}</Radix.Title>
    {about && <Radix.Description className="about">{about}</Radix.Description>}
  </>
);

/** What a save has taken stays as it is meanwhile: a word that is typed now would be lost. Then the focus is back. */
function Body({ held, children }: Pick<FrameProps, 'held' | 'children'>) {
  const body = useRef<HTMLDivElement>(null);
  const focused = useRef<HTMLElement>(null);
  useLayoutEffect(() => {
    if (!held) return focused.current?.focus();
    focused.current = body.current!.querySelector(':focus');
    if (focused.current) body.current!.parentElement!.focus();
  }, [held]);
  return <div ref={body} className="body" inert={held}>{children}</div>;
}

export function Dialog({ className, children, ...frame }: FrameProps) {
  return (
    <Frame {...frame} className={cn('ui-dialog', className)}>
      <Head {...frame} />
      {children && <Body held={frame.held}>{children}</Body>}
      {frame.actions && <div className="acts">{frame.actions}</div>}
    </Frame>
  );
}

/** A drawer over the page: from the right for forms, from the bottom for wide work. */
export function Sheet({ side = 'right', className, children, ...frame }: FrameProps & { side?: 'right' | 'bottom' }) {
  return (
    <Frame {...frame} className={cn('ui-sheet', side, className)}>
      <header>
        <Head {...frame} />
      </header>
      <Body held={frame.held}>{children}</Body>
      {frame.actions && <div className="acts">{frame.actions}</div>}
    </Frame>
  );
}
