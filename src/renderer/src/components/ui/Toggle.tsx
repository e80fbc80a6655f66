import { Check, Minus } from 'lucide-react';
import type { ComponentProps } from 'react';
import { cn } from './cn';
import { useChoice, type Act } from './useChoice';

interface ToggleProps extends Omit<ComponentProps<'button'>, 'name'> {
  checked: boolean;
  /** Until a promise that this returns has ended, the control shows the new state, marked as on its way. */
  onCheckedChange: Act<boolean>;
  /** Accessible name; left out when a label points here by `id`. */
  name?: string;
}

/** On or off, at once. */
export function Switch({ checked, onCheckedChange, name, className, ...props }: ToggleProps) {
  const { shown, mark, choose } = useChoice(checked, onCheckedChange);
  return (
    <button
      type="button"
      role="switch"
      aria-checked={shown}
      aria-label={name}
      className={cn('ui-switch', className)}
      onClick={() => choose(!shown)}
      {...mark}
      {...props}
    />
  );
}

interface CheckboxProps extends ToggleProps {
  /** Some of what it stands for is ticked. */
  mixed?: boolean;
}

export function Checkbox({ checked, mixed, onCheckedChange, name, className, ...props }: CheckboxProps) {
  const { shown, mark, choose } = useChoice(checked, onCheckedChange);
  return (
    <button
      type="button"
      role="checkbox"
      aria-checked={mixed ? 'mixed' : shown}
      aria-label={name}
      className={cn('ui-checkbox', className)}
      onClick={() => choose(!shown)}
      {...mark}
      {...props}
    >
      {mixed ? <Minus /> : shown && <Check />}
    </button>
  );
}
