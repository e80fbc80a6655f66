import type { KeyboardEvent } from 'react';
import { useTranslation } from 'react-i18next';
import { Field, Stepper } from '@/components/ui';

interface WholeNumberFieldProps {
  value: number;
  /** The least is 1. */
  max: number;
  onValueChange: (value: number) => void;
  onEnter?: () => void;
  name?: string;
  id?: string;
  placeholder?: string;
  /** For a number that may be typed with a fraction, which is cut off. */
  type?: 'number';
  unit?: string;
  className?: string;
}

/** Holds a valid number at every moment, also while one types. */
export function WholeNumberField(
  { value, max, onValueChange, onEnter, unit, name, className, ...input }: WholeNumberFieldProps,
) {
  const { t } = useTranslation();
  const set = (next: number) => onValueChange(Math.min(max, Math.max(1, next)));
  const type = (field: HTMLInputElement) => {
    const typed = Number.parseInt(field.value.replace(/[^\d.]/g, ''), 10);
    set(typed || 1);
    // An emptied field holds 1 again: the next digit takes its place.
    if (!typed) queueMicrotask(() => field.select());
  };
  const press = (event: KeyboardEvent) => {
    if (event.key === 'Enter') onEnter?.();
    const step = { ArrowUp: 1, ArrowDown: -1 }[event.key];
    if (!step) return;
    event.preventDefault();
    set(value + step);
  };
  const stepper = (
    <Stepper
      onStep={(direction) => set(value + direction)}
      atMin={value <= 1}
      atMax={value >= max}
      decreaseName={t('keyboardDriver.keyTravel.sliderAria.decrease')}
      increaseName={t('keyboardDriver.keyTravel.sliderAria.increase')}
    />
  );
  return (
    <Field size="sm" unit={unit} end={stepper} className={className}>
      <input
        inputMode="numeric"
        autoComplete="off"
        aria-label={name}
        value={value}
        onChange={({ target }) => type(target)}
        onKeyDown={press}
        {...input}
      />
    </Field>
  );
}
