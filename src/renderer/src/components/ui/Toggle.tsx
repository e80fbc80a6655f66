import { Check, Minus } from 'lucide-react';
import type { ComponentProps } from 'react';
import { cn } from './cn';
import { useShown, type Act } from './useShown';

interface ToggleProps extends Omit<ComponentProps<'button'>, 'name'> {
  checked: boolean;
  /** Until a promise that this returns has ended, the control goes on showing the new state. */
  onCheckedChange: Act<boolean>;
  /** Accessible name; left out when a label points here by `id`. */
  name?: string;
}

/** On or off, at once. */
export function Switch({ checked, onCheckedChange, name, className, ...props }: ToggleProps) {
  const { shown, settle } = useShown(checked, onCheckedChange);
  return (
    <button
      type="button"
      role="switch"
      aria-checked={shown}
      aria-label={name}
      className={cn('ui-switch', className)}
      onClick={() => settle(!shown)}
      {...props}
    />
  );
}

interface CheckboxProps extends ToggleProps {
  /** Some of what it stands for is ticked. */
  mixed?: boolean;
}

export function Checkbox({ checked, mixed, onCheckedChange, name, className, ...props }: CheckboxProps) {
  const { shown, settle } = useShown(checked, onCheckedChange);
  return (
    <button
      type="button"
      role="checkbox"
      aria-checked={mixed ? 'mixed' : shown}
      aria-label={name}
      className={cn('ui-checkbox', className)}
      onClick={() => settle(!shown)}
      {...props}
    >
      {mixed ? <Minus /> : shown && <Check />}
    </button>
  );
}
