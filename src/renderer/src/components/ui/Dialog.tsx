import { X } from 'lucide-react';
import { Dialog as Radix } from 'radix-ui';
import type { ReactNode } from 'react';
import { IconButton } from './Button';
import { cn } from './cn';
import { containedEvents, fieldEscapesFirst, shellIsInside } from './overlays';
import { useFocusReturn } from './useFocusReturn';

interface FrameProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  title: ReactNode;
  /** One paragraph under the title. */
  about?: ReactNode;
  /** Buttons at the bottom right: first what leaves, last what acts. */
  actions?: ReactNode;
  /** Neither Escape nor a press beside it closes, as while a save runs. */
  held?: boolean;
  /** It asks for an answer: only its buttons and Escape close it. */
  alert?: boolean;
  className?: string;
  children?: ReactNode;
}

const holdOpen = (event: Event) => event.preventDefault();

function Frame({ open, onOpenChange, held, alert, className, children, about }: FrameProps) {
  const focusReturn = useFocusReturn();
  return (
    <Radix.Root open={open} onOpenChange={onOpenChange}>
      <Radix.Portal>
        <Radix.Overlay className="ui-scrim" {...containedEvents} />
        <Radix.Content
          className={className}
          role={alert ? 'alertdialog' : 'dialog'}
          onEscapeKeyDown={held ? holdOpen : fieldEscapesFirst}
          onPointerDownOutside={held || alert ? holdOpen : shellIsInside}
          {...(about ? {} : { 'aria-describedby': undefined })}
          {...focusReturn}
          {...containedEvents}
        >
          {children}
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

interface DialogProps extends FrameProps {
  /** Puts a cross with this name into the corner. */
  closeName?: string;
}

export function Dialog({ className, children, closeName, ...frame }: DialogProps) {
  return (
    <Frame {...frame} className={cn('ui-dialog', className)}>
      <Head {...frame} />
      {children && <div className="body">{children}</div>}
      {frame.actions && <div className="acts">{frame.actions}</div>}
      {closeName && (
        <Radix.Close asChild>
          <IconButton className="cross" look="ghost" size="sm" name={closeName} tip={false}><X /></IconButton>
        </Radix.Close>
      )}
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
      <div className="body">{children}</div>
      {frame.actions && <div className="acts">{frame.actions}</div>}
    </Frame>
  );
}
