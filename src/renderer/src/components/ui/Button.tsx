import type { ComponentProps, MouseEvent, ReactNode } from 'react';
import { cn } from './cn';
import { Spinner } from './Spinner';
import { Tooltip } from './Tooltip';

export interface ButtonProps extends ComponentProps<'button'> {
  /** `danger` is the filled act of a dialog; `remove` a quiet button with red text that leads there. */
  look?: 'card' | 'primary' | 'ghost' | 'danger' | 'remove';
  size?: 'sm' | 'md' | 'lg';
  /** Work goes on: a spinner stands first and presses do nothing, but the focus stays here. */
  busy?: boolean;
}

const blocked = (event: MouseEvent) => {
  event.preventDefault();
  event.stopPropagation();
};

export function Button({ look = 'card', size = 'md', busy, className, children, onClick, ...props }: ButtonProps) {
  return (
    <button
      type="button"
      aria-busy={busy || undefined}
      aria-disabled={busy || undefined}
      className={cn('ui-button', look !== 'card' && look, size !== 'md' && size, busy && 'is-busy', className)}
      onClick={busy ? blocked : onClick}
      {...props}
    >
      {busy && <Spinner size={14} />}
      {children}
    </button>
  );
}

interface IconButtonProps extends Omit<ButtonProps, 'name' | 'aria-label'> {
  /** Read aloud, and shown as a tooltip. */
  name: string;
  /** What the tooltip says in place of the name; `false` for none. */
  tip?: ReactNode;
}

export function IconButton({ name, tip = name, className, busy, children, ...props }: IconButtonProps) {
  return (
    <Tooltip tip={tip}>
      <Button aria-label={name} busy={busy} className={cn('icon', className)} {...props}>
        {!busy && children}
      </Button>
    </Tooltip>
  );
}
