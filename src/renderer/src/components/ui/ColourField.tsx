import { ColourPicker } from './ColourPicker';
import { Field } from './Field';
import { Popover } from './Popover';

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
export function ColourField({ name, value, onChange, disabled }: ColourFieldProps) {
  const patch = (
    <button type="button" className="patch" aria-label={name} disabled={disabled} style={{ background: value }} />
  );
  const picker = (
    <Popover trigger={patch} name={name} side="left" align="end" className="ui-colour-popover">
      <ColourPicker name={name} value={value} onChange={onChange} />
    </Popover>
  );
  return (
    <Field size="sm" className="ui-colour-field" mark={picker}>
      <input
        aria-label={`${name} #`}
        autoComplete="off"
        spellCheck={false}
        value={value}
        disabled={disabled}
        onChange={({ target }) => isColour(target.value) && onChange(target.value)}
      />
    </Field>
  );
}
