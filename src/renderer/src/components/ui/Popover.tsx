/*
 * Floats any content beside a trigger, in a portal, with an accessible name of its own. The
 * language comes from context, because the portal takes the content out of the element that
 * carries `lang`. Escape and presses outside first go through the shared handlers from `overlays`,
 * which get the event before Radix closes anything.
 */
import { Popover as Radix } from 'radix-ui';
import type { ReactElement, ReactNode } from 'react';
import { cn } from './cn';
import { useLanguageAround } from './InLanguage';
import { containedEvents, innermostEscapesFirst, shellIsInside } from './overlays';

interface PopoverProps {
  /**
   * Radix merges its props and ref into this element, so it must be a single one that accepts
   * both.
   */
  trigger: ReactElement;
  /** Accessible name of what floats. */
  name: string;
  align?: 'start' | 'center' | 'end';
  side?: 'top' | 'bottom' | 'left' | 'right';
  /**
   * Without it Radix keeps the state.
   */
  open?: boolean;
  onOpenChange?: (open: boolean) => void;
  className?: string;
  children: ReactNode;
}

export function Popover(props: PopoverProps) {
  const { trigger, name, align = 'start', side = 'bottom', open, onOpenChange, className, children } = props;
  const lang = useLanguageAround();
  return (
    <Radix.Root open={open} onOpenChange={onOpenChange}>
      <Radix.Trigger asChild {...containedEvents}>
        {trigger}
      </Radix.Trigger>
      <Radix.Portal>
        <Radix.Content
          className={cn('ui-popover', className)}
          lang={lang}
          aria-label={name}
          align={align}
          side={side}
          sideOffset={4}
          collisionPadding={8}
          // Its end takes a moment. Who presses the next popover's button meanwhile keeps the focus there.
          onCloseAutoFocus={(event) => document.activeElement !== document.body && event.preventDefault()}
          onEscapeKeyDown={innermostEscapesFirst}
          onPointerDownOutside={shellIsInside}
          {...containedEvents}
        >
          {children}
        </Radix.Content>
      </Radix.Portal>
    </Radix.Root>
  );
}
