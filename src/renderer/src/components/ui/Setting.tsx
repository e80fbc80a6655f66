import { Slot } from 'radix-ui';
import { useId, type ReactElement, type ReactNode } from 'react';
import { cn } from './cn';

interface SettingProps {
  /** Of the control. */
  id?: string;
  label: ReactNode;
  help?: ReactNode;
  className?: string;
  /** One control that takes an `id`: a switch, a select, a field. */
  children: ReactElement;
}

/** Its name at the left, the control at the right, help below. */
export function Setting({ id: given, label, help, className, children }: SettingProps) {
  const own = useId();
  const id = given ?? own;
  const helpId = `${id}-help`;
  return (
    <div className={cn('ui-setting', className)}>
      <label id={`${id}-title`} htmlFor={id}>{label}</label>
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
