/*
 * A field for a number within bounds. `useTypedNumber` turns input into numbers, which are bounded
 * here and go to `choose`; what `useChoice` shows then feeds the field again.
 */
import type { ReactNode } from 'react';
import { Field } from './Field';
import { useChoice, type Act } from './useChoice';
import { useTypedNumber } from './useTypedNumber';

interface NumberFieldProps {
  value: number;
  min: number;
  max: number;
  step?: number;
  /** Called when the field is left, at Enter and at each step; never while one types. */
  onValueCommit: Act<number>;
  name?: string;
  id?: string;
  unit?: ReactNode;
  size?: 'sm' | 'md';
  className?: string;
  'aria-describedby'?: string;
}

/**
 * Digits after the point: a step of 0.25 gives 2, a step of 5 gives 0.
 */
const decimalsOf = (step: number) => String(step).split('.')[1]?.length ?? 0;

export function NumberField(props: NumberFieldProps) {
  const { value, min, max, step = 1, onValueCommit } = props;
  const { name, id, unit, size, className } = props;
  const decimals = decimalsOf(step);
  const { shown, mark: onItsWay, choose } = useChoice(value, onValueCommit);
  const { field } = useTypedNumber(shown, { step, decimals }, (next) => {
    // With min 0, max 10 and step 0.5, 12.34 becomes 10 and 3.14 becomes 3.1: rounded to the
    // step's decimals, not to its multiples.
    const bounded = Number(Math.min(max, Math.max(min, next)).toFixed(decimals));
    if (bounded !== shown) choose(bounded);
  });

  return (
    <Field size={size} unit={unit} className={className}>
      <input
        {...field}
        id={id}
        aria-label={name}
        aria-describedby={props['aria-describedby']}
        aria-valuemin={min}
        aria-valuemax={max}
        {...onItsWay}
      />
    </Field>
  );
}
