import { Field } from './Field';

interface ColourFieldProps {
  /** Accessible name. */
  name: string;
  /** "#" and six digits. */
  value: string;
  onChange: (colour: string) => void;
  disabled?: boolean;
}

const wholeColour = /^#[0-9a-f]{6}$/i;
export const isColour = (value: unknown): value is string => typeof value === 'string' && wholeColour.test(value);

/** The text takes whole colours only. */
export const ColourField = ({ name, value, onChange, disabled }: ColourFieldProps) => (
  <Field size="sm" className="ui-colour-field" mark={(
    <input type="color" aria-label={name} value={value.toLowerCase()} disabled={disabled} onChange={({ target }) => onChange(target.value)} />
  )}>
    <input aria-label={`${name} #`} autoComplete="off" spellCheck={false} value={value} disabled={disabled}
      onChange={({ target }) => isColour(target.value) && onChange(target.value)} />
  </Field>
);
