/*
 * A select for values of any type on top of Radix's, which knows only strings. Each option goes to
 * Radix under its place in the list; a pick comes back as that place, is looked up in `options`
 * and goes to `choose`. The selected option follows what `useChoice` shows, not `value` directly,
 * so it can run ahead of the owner.
 */
import { Select as Radix } from 'radix-ui';
import { Check, ChevronDown } from 'lucide-react';
import type { ReactNode } from 'react';
import { cn } from './cn';
import { useLanguageAround } from './InLanguage';
import { containedEvents } from './overlays';
import { useChoice, type Act } from './useChoice';

export interface Option<T> {
  /**
   * Compared by `Object.is`: an object must be the very instance that is passed as `value`. Of two
   * options with the same value, the first counts as chosen.
   */
  value: T;
  label: ReactNode;
  disabled?: boolean;
}

interface SelectProps<T> {
  value: T | undefined;
  /** Until a promise that this returns has ended, the control shows the new value, marked as on its way. */
  onValueChange: Act<T>;
  options: readonly Option<T>[];
  /** Accessible name; left out when a label points here by `id`. */
  name?: string;
  id?: string;
  placeholder?: ReactNode;
  size?: 'sm' | 'md';
  disabled?: boolean;
  className?: string;
  'aria-describedby'?: string;
}

export function Select<T>(props: SelectProps<T>) {
  const { value, onValueChange, options, name, id, placeholder, size, disabled, className, ...rest } = props;
  // The cast is needed since `value` may be undefined; `choose` itself is only called with the
  // value of an option.
  const { shown, mark, choose } = useChoice(value, onValueChange as Act<T | undefined>);
  const lang = useLanguageAround();
  // For options 'a', 'b', 'c' with 'b' shown this is 1. Without a match it is -1, and Radix gets a
  // value that no item has, so the placeholder appears.
  const index = options.findIndex((option) => Object.is(option.value, shown));
  return (
    <Radix.Root
      value={index < 0 ? '' : String(index)}
      onValueChange={(next) => next && choose(options[Number(next)].value)}
      disabled={disabled}
    >
      <Radix.Trigger
        id={id}
        aria-label={name}
        className={cn('ui-button ui-select', size, className)}
        {...mark}
        {...rest}
      >
        <Radix.Value placeholder={placeholder} />
        <ChevronDown size={14} />
      </Radix.Trigger>
      <Radix.Portal>
        <Radix.Content
          className="ui-menu"
          lang={lang}
          position="popper"
          sideOffset={4}
          collisionPadding={8}
          {...containedEvents}
        >
          <Radix.Viewport>
            {options.map((option, at) => (
              <Radix.Item key={at} value={String(at)} disabled={option.disabled} className="ui-menu-item">
                <Radix.ItemText>{option.label}</Radix.ItemText>
                <Radix.ItemIndicator className="tick">
                  <Check size={14} />
                </Radix.ItemIndicator>
              </Radix.Item>
            ))}
          </Radix.Viewport>
        </Radix.Content>
      </Radix.Portal>
    </Radix.Root>
  );
}
