import { Slot } from 'radix-ui';
import { useId, type ReactElement, type ReactNode } from 'react';
import { cn } from './cn';

interface SettingProps {
  label: ReactNode;
  help?: ReactNode;
  className?: string;
  /** One control that takes an `id`: a switch, a select, a field. */
  children: ReactElement;
}

/** Its name at the left, the control at the right, help below. */
export function Setting({ label, help, className, children }: SettingProps) {
  const id = useId();
  const helpId = `${id}-help`;
  return (
    <div className={cn('ui-setting', className)}>
      <label htmlFor={id}>{label}</label>
      <Slot.Root id={id} aria-describedby={help ? helpId : undefined}>
        {children}
      </Slot.Root>
      {help && (
        <p id={helpId} className="ui-help">
          {help}
        </p>
      )}
    </div>
  );
}
