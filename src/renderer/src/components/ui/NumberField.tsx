import { ChevronDown, ChevronUp } from 'lucide-react';
import { useState, type KeyboardEvent, type ReactNode } from 'react';
import { Field } from './Field';
import { useChoice, type Act } from './useChoice';

interface StepperProps {
  /** -1 for the upper button, +1 for the lower one when `downward`; the other way round without it. */
  onStep: (direction: 1 | -1) => void;
  /** The lower button counts up, as on a scale that begins at the top. */
  downward?: boolean;
  atMin?: boolean;
  atMax?: boolean;
  decreaseName: string;
  increaseName: string;
  disabled?: boolean;
}

/** Two small buttons beside a field. The field itself takes the arrow keys, so Tab passes them by. */
export function Stepper(props: StepperProps) {
  const { onStep, downward, atMin, atMax, decreaseName, increaseName, disabled } = props;
  const button = (direction: 1 | -1, icon: ReactNode) => (
    <button
      type="button"
      tabIndex={-1}
      aria-label={direction > 0 ? increaseName : decreaseName}
      disabled={disabled || (direction > 0 ? atMax : atMin)}
      onClick={() => onStep(direction)}
    >
      {icon}
    </button>
  );
  return (
    <span className="ui-stepper">
      {button(downward ? -1 : 1, <ChevronUp size={12} />)}
      {button(downward ? 1 : -1, <ChevronDown size={12} />)}
    </span>
  );
}

interface NumberFieldProps {
  value: number;
  min: number;
  max: number;
  step?: number;
  /** Digits after the point; by default as many as `step` has. */
  decimals?: number;
  /** Called when the field is left, at Enter and at each step; never while one types. */
  onValueCommit: Act<number>;
  name?: string;
  id?: string;
  mark?: ReactNode;
  unit?: ReactNode;
  size?: 'sm' | 'md';
  /** Names of the two step buttons; without them there are none. */
  steps?: { decrease: string; increase: string };
  disabled?: boolean;
  className?: string;
  'aria-describedby'?: string;
}

const partOfNumber = /^-?\d*\.?\d*$/;
const decimalsOf = (step: number) => String(step).split('.')[1]?.length ?? 0;

export function NumberField(props: NumberFieldProps) {
  const { value, min, max, step = 1, decimals = decimalsOf(step), onValueCommit } = props;
  const { name, id, mark, unit, size, steps, disabled, className } = props;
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

  const stepper = steps && (
    <Stepper
      onStep={stepBy}
      atMin={shown <= min}
      atMax={shown >= max}
      decreaseName={steps.decrease}
      increaseName={steps.increase}
      disabled={disabled}
    />
  );

  return (
    <Field size={size} mark={mark} unit={unit} end={stepper} className={className}>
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
        disabled={disabled}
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
