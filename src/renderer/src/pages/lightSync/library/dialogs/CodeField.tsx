/*
 * A labelled text area for code, whose text is held by the dialog around it. Every change goes out
 * through onValueChange and comes back as value.
 */
import { useId } from 'react';
import { Field } from '@/components/ui';

interface CodeFieldProps {
  label: string;
  placeholder: string;
  value: string;
  onValueChange: (value: string) => void;
}

export function CodeField({ label, placeholder, value, onValueChange }: CodeFieldProps) {
  // Ties the label to its text area by an id that is unique on the page, even if several fields
  // are mounted.
  const id = useId();
  return (
    <div className="code-field">
      <label htmlFor={id}>{label}</label>
      <Field>
        <textarea
          id={id}
          rows={18}
          value={value}
          placeholder={placeholder}
          spellCheck={false}
          autoComplete="off"
          data-first
          onChange={({ target }) => onValueChange(target.value)}
        />
      </Field>
    </div>
  );
}
