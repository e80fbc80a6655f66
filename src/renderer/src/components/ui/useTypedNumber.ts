import { type ChangeEvent, type KeyboardEvent, useState } from 'react';

const partOfNumber = /^-?\d*\.?\d*$/;

interface Scale {
  step: number;
  decimals: number;
  /** The upper arrow counts down, as on a scale that begins at the top. */
  downward?: boolean;
}

/**
 * A field that shows `value` and takes another one when it is left, at Enter and at each step, which counts from what is
 * typed; Escape drops that. Whoever takes it holds it within bounds.
 */
export function useTypedNumber(
  value: number,
  { step, decimals, downward }: Scale,
  take: (next: number, isStep: boolean) => void,
) {
  const [typed, setTyped] = useState<string | null>(null);
  const number = Number.parseFloat(typed ?? '');
  const finish = () => {
    if (typed === null) return;
    setTyped(null);
    if (!Number.isNaN(number)) take(number, false);
  };
  const stepBy = (steps: number) => {
    setTyped(null);
    take((Number.isNaN(number) ? value : number) + steps * step, true);
  };
  const keys: Record<string, () => void> = {
    Enter: finish,
    Escape: () => setTyped(null),
    ArrowUp: () => stepBy(downward ? -1 : 1),
    ArrowDown: () => stepBy(downward ? 1 : -1),
  };
  return {
    stepBy,
    finish,
    /** Spread onto the `input`. */
    field: {
      role: 'spinbutton',
      inputMode: 'decimal',
      autoComplete: 'off',
      value: typed ?? value.toFixed(decimals),
      'aria-valuenow': value,
      'data-escape': typed === null ? undefined : '',
      onChange: ({ target }: ChangeEvent<HTMLInputElement>) => {
        const text = target.value.replace(',', '.');
        if (partOfNumber.test(text)) setTyped(text);
      },
      onBlur: finish,
      onKeyDown: (event: KeyboardEvent) => {
        if (!(event.key in keys)) return;
        event.preventDefault(); // a question that it brings up would take the same Enter for its answer
        keys[event.key]();
      },
    },
  } as const;
}
