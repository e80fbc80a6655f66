import { Search, X } from 'lucide-react';
import type { ComponentProps, KeyboardEvent, MouseEvent, ReactNode } from 'react';
import { cn } from './cn';

interface FieldProps {
  size?: 'sm' | 'md';
  /** An icon or a letter before the text. */
  mark?: ReactNode;
  unit?: ReactNode;
  /** Buttons that belong to it. */
  end?: ReactNode;
  className?: string;
  children: ReactNode;
}

const focusText = (event: MouseEvent) => {
  if ((event.target as Element).closest('input, textarea, button')) return;
  event.preventDefault();
  event.currentTarget.querySelector<HTMLElement>('input, textarea')?.focus();
};

/** The frame of everything that one types into; a press on any part of it goes to the text. */
export const Field = ({ size, mark, unit, end, className, children }: FieldProps) => (
  <span className={cn('ui-field', size, className)} onMouseDown={focusText}>
    {mark && (typeof mark === 'string' ? <span className="mark">{mark}</span> : mark)}
    {children}
    {unit && <span className="unit">{unit}</span>}
    {end}
  </span>
);

interface TextFieldProps extends Omit<ComponentProps<'input'>, 'size' | 'name' | 'value' | 'onChange'> {
  value: string;
  onValueChange: (value: string) => void;
  /** Accessible name; left out when a label points here by `id`. */
  name?: string;
  size?: 'sm' | 'md';
  mark?: ReactNode;
  unit?: ReactNode;
  end?: ReactNode;
}

export function TextField({ onValueChange, name, size, mark, unit, end, className, ...props }: TextFieldProps) {
  return (
    <Field size={size} mark={mark} unit={unit} end={end} className={className}>
      <input
        aria-label={name}
        autoComplete="off"
        spellCheck={false}
        onChange={(event) => onValueChange(event.target.value)}
        {...props}
      />
    </Field>
  );
}

interface SearchFieldProps extends Omit<TextFieldProps, 'mark' | 'unit' | 'end' | 'name'> {
  name: string;
  /** How many things were found; shown while something is searched for. */
  count?: ReactNode;
  /** Accessible name of the cross that empties it. */
  clearName: string;
}

export function SearchField({ value, onValueChange, count, clearName, ...props }: SearchFieldProps) {
  const clear = () => onValueChange('');
  const typeAnew = ({ currentTarget }: MouseEvent) => {
    currentTarget.closest('.ui-field')!.querySelector('input')!.focus();
    clear();
  };
  const cross = value !== '' && (
    <button type="button" aria-label={clearName} className="clear" onClick={typeAnew}>
      <X size={14} />
    </button>
  );
  return (
    <TextField
      value={value}
      onValueChange={onValueChange}
      mark={<Search size={14} />}
      unit={value !== '' && count}
      end={cross}
      role="searchbox"
      data-escape={value ? '' : undefined}
      onKeyDown={(event: KeyboardEvent) => event.key === 'Escape' && clear()}
      {...props}
    />
  );
}
