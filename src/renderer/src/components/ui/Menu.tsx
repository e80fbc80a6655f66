/*
 * Opens a menu from a button and floats it in a portal, so its content lies elsewhere in the
 * document than the button. `Menu` therefore reads the language around the button from context and
 * sets it on the content itself, as no ancestor's `lang` would reach it there. The items, labels
 * and lines wrap Radix parts and work only inside a `Menu`.
 */
import { DropdownMenu } from 'radix-ui';
import type { ReactElement, ReactNode } from 'react';
import { cn } from './cn';
import { useLanguageAround } from './InLanguage';
import { containedEvents } from './overlays';

interface MenuProps {
  /** The button that opens it. */
  trigger: ReactElement;
  align?: 'start' | 'center' | 'end';
  side?: 'top' | 'bottom' | 'left' | 'right';
  /** Distance from the button in pixels. */
  gap?: number;
  /**
   * Left out, Radix keeps this state itself. Once given, the menu opens and closes only as the
   * owner follows `onOpenChange`.
   */
  open?: boolean;
  onOpenChange?: (open: boolean) => void;
  children: ReactNode;
}

export function Menu({ trigger, align = 'start', side = 'bottom', gap = 4, open, onOpenChange, children }: MenuProps) {
  const lang = useLanguageAround();
  return (
    <DropdownMenu.Root open={open} onOpenChange={onOpenChange}>
      <DropdownMenu.Trigger asChild {...containedEvents}>
        {trigger}
      </DropdownMenu.Trigger>
      <DropdownMenu.Portal>
        <DropdownMenu.Content
          className="ui-menu"
          lang={lang}
          align={align}
          side={side}
          sideOffset={gap}
          collisionPadding={8}
          {...containedEvents}
        >
          {children}
        </DropdownMenu.Content>
      </DropdownMenu.Portal>
    </DropdownMenu.Root>
  );
}

interface MenuItemProps {
  /** The menu closes, unless the event's default is prevented. */
  onSelect: (event: Event) => void;
  disabled?: boolean;
  destructive?: boolean;
  children: ReactNode;
}

/**
 * `destructive` ends here as a class; everything else goes on to Radix.
 */
export const MenuItem = ({ destructive, ...props }: MenuItemProps) => (
  <DropdownMenu.Item className={cn('ui-menu-item', destructive && 'is-destructive')} {...props} />
);

export const MenuLabel = ({ children }: { children: ReactNode }) => (
  <DropdownMenu.Label className="ui-menu-label">{children}</DropdownMenu.Label>
);

export const MenuLine = () => <DropdownMenu.Separator className="ui-menu-line" />;
