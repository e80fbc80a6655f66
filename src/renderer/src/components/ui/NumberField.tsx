import { useState, type KeyboardEvent, type ReactNode } from 'react';
import { Field } from './Field';
import { useChoice, type Act } from './useChoice';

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

const partOfNumber = /^-?\d*\.?\d*$/;
const decimalsOf = (step: number) => String(step).split('.')[1]?.length ?? 0;

export function NumberField(props: NumberFieldProps) {
  const { value, min, max, step = 1, onValueCommit } = props;
  const { name, id, unit, size, className } = props;
  const decimals = decimalsOf(step);
  const { shown, mark: onItsWay, choose } = useChoice(value, onValueCommit);
  const [typed, setTyped] = useState<string | null>(null);

  const commit = (next: number) => {
    setTyped(null);
    const bounded = Number(Math.min(max, Math.max(min, next)).toFixed(decimals));
    if (bounded !== shown) choose(bounded);
  };
  const finish = () => {
    if (typed === null) return;
    const next = Number.parseFloat(typed);
    if (Number.isNaN(next)) setTyped(null);
    else commit(next);
  };
  const stepBy = (direction: 1 | -1) => {
    const from = typed === null ? shown : Number.parseFloat(typed);
    commit((Number.isNaN(from) ? shown : from) + direction * step);
  };
  const keys: Record<string, () => void> = {
    Enter: finish,
    Escape: () => setTyped(null),
    ArrowUp: () => stepBy(1),
    ArrowDown: () => stepBy(-1),
  };
  const press = (event: KeyboardEvent) => {
    if (!(event.key in keys)) return;
    if (event.key.startsWith('Arrow')) event.preventDefault();
    keys[event.key]();
  };

  return (
    <Field size={size} unit={unit} className={className}>
      <input
        id={id}
        role="spinbutton"
        inputMode="decimal"
        autoComplete="off"
        aria-label={name}
        aria-describedby={props['aria-describedby']}
        aria-valuenow={shown}
        aria-valuemin={min}
        aria-valuemax={max}
        data-escape={typed === null ? undefined : ''}
        value={typed ?? shown.toFixed(decimals)}
        onChange={({ target }) => {
          const text = target.value.replace(',', '.');
          if (partOfNumber.test(text)) setTyped(text);
        }}
        onBlur={finish}
        onKeyDown={press}
        {...onItsWay}
      />
    </Field>
  );
}
