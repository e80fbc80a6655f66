/*
 * A colour is typed as text or picked in a popover behind a patch, and both ways end in the same
 * `onChange`. Patch and picker show the owner's `value`; half-typed text stays in here.
 */
import { useState } from 'react';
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

/** A colour that is typed counts once it is whole. */
export function ColourField({ name, value, onChange, disabled }: ColourFieldProps) {
  // The text is shown only while `value` equals the one noted with it. At `#ff0000`, typing
  // `#ff00` stays visible; once the picker makes it `#00ff00`, the field shows that. Leaving the
  // field drops the text.
  const [typed, setTyped] = useState<{ text: string; value: string } | null>(null);
  const type = (text: string) => {
    const isWhole = isColour(text);
    setTyped({ text, value: isWhole ? text : value });
    if (isWhole) onChange(text);
  };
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
        value={typed?.value === value ? typed.text : value}
        disabled={disabled}
        onChange={({ target }) => type(target.value)}
        onBlur={() => setTyped(null)}
      />
    </Field>
  );
}
