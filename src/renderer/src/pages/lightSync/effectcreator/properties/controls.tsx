import { type KeyboardEvent, type ReactNode, useState } from 'react';
import { Field, Slider } from '@/components/ui';

/** Some write a decimal comma. */
const readNumber = (text: string) => Number.parseFloat(text.replace(',', '.'));

interface PropertyGroupProps {
  title: string;
  children: ReactNode;
}

export const PropertyGroup = ({ title, children }: PropertyGroupProps) => (
  <section className="property-group">
    <h3>{title}</h3>
    {children}
  </section>
);

interface PropertyRowProps {
  label: string;
  children: ReactNode;
}

export const PropertyRow = ({ label, children }: PropertyRowProps) => (
  <div className="property-row">
    <span>{label}</span>
    {children}
  </div>
);

interface SliderWithValueProps {
  /** Accessible name. */
  name: string;
  value: number;
  onChange: (value: number) => void;
  min: number;
  max: number;
  step?: number;
  suffix?: string;
  formatter?: (value: number) => string;
  /** How many of the units shown make one of the value's. */
  unitsShown?: number;
}

/** The value beside the slider can also be typed, in the units in which it is shown. */
export function SliderWithValue(props: SliderWithValueProps) {
  const { name, value, onChange, min, max, step = 1, suffix = '', unitsShown = 1 } = props;
  const { formatter = (shown) => String(Math.round(shown * unitsShown)) } = props;
  const [isOpen, setIsOpen] = useState(false);
  /** Nothing until a key changes the text: that is rounded, and whoever only looks at it leaves the value as it is. */
  const [typed, setTyped] = useState<string | null>(null);
  const text = formatter(value);

  const close = () => {
    setIsOpen(false);
    setTyped(null);
  };
  const commit = () => {
    const next = readNumber(typed ?? '');
    close();
    if (!Number.isNaN(next)) onChange(Math.min(max, Math.max(min, next / unitsShown)));
  };
  const press = ({ key }: KeyboardEvent) => {
    if (key === 'Enter') commit();
    if (key === 'Escape') close();
  };
  return (
    <>
      <Slider
        name={name}
        value={value}
        min={min}
        max={max}
        step={step}
        valueText={`${text}${suffix}`}
        onValueChange={onChange}
        onValueCommit={() => {}}
      />
      {!isOpen
        ? (
          <button
            type="button"
            className="value"
            aria-label={`${name} ${text}${suffix}`}
            onClick={() => setIsOpen(true)}
          >
            {text}
            {suffix}
          </button>
        )
        : (
          <input
            className="value"
            aria-label={name}
            autoFocus
            data-escape=""
            value={typed ?? text}
            onFocus={({ target }) => target.select()}
            onChange={({ target }) => setTyped(target.value)}
            onBlur={commit}
            onKeyDown={press}
          />
        )}
    </>
  );
}

interface LiveNumberProps {
  /** Before the number, and its accessible name. */
  label: string;
  value: number;
  /** Called with every change of the text; `min`, or 0, when it holds no number. */
  onChange: (value: number) => void;
  min?: number;
  disabled?: boolean;
}

/** A number that takes effect while it is typed. */
export function LiveNumber({ label, value, onChange, min, disabled }: LiveNumberProps) {
  const [typed, setTyped] = useState<{ text: string; value: number } | null>(null);
  const type = (text: string) => {
    const number = readNumber(text);
    const next = Math.max(min ?? -Infinity, Number.isFinite(number) ? number : 0);
    setTyped({ text, value: next });
    onChange(next);
  };
  // The shape may move while the focus is still here.
  const text = typed?.value === value ? typed.text : String(Math.round(value));
  return (
    <Field size="sm" mark={label}>
      <input
        inputMode="decimal"
        autoComplete="off"
        aria-label={label}
        value={text}
        disabled={disabled}
        onChange={({ target }) => type(target.value)}
        onBlur={() => setTyped(null)}
      />
    </Field>
  );
}
