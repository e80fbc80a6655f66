import { Slider as Radix } from 'radix-ui';
import type { CSSProperties } from 'react';
import { flushSync } from 'react-dom';
import { cn } from './cn';
import { useChoice, type Act } from './useChoice';

interface SliderProps {
  value: number;
  min: number;
  max: number;
  step?: number;
  /** The value at the end of a drag or after a key. The thumb stays there until a promise it returns has ended. */
  onValueCommit: Act<number>;
  /** Every movement. With it the owner keeps the value while it is dragged; without it the slider does so itself. */
  onValueChange?: (value: number) => void;
  /** Accessible name. */
  name: string;
  /** The value in words or with its unit, as it is read aloud. */
  valueText?: string;
  orientation?: 'horizontal' | 'vertical';
  /** Turns it round: a vertical one begins at the top. */
  inverted?: boolean;
  disabled?: boolean;
  className?: string;
}

export function Slider(props: SliderProps) {
  const { value, min, max, step = 1, onValueCommit, onValueChange, name, valueText, className, ...rest } = props;
  const { shown: draft, mark, preview, choose, drop } = useChoice(value, onValueCommit);
  const shown = onValueChange ? value : draft;
  const share = max > min ? (Math.min(Math.max(shown, min), max) - min) / (max - min) : 0;

  // The browser hands over the last movement just before the release: unless it is drawn first, its value is lost.
  const move = ([next]: number[]) => flushSync(() => (onValueChange ?? preview)(next));

  return (
    <Radix.Root
      value={[shown]}
      min={min}
      max={max}
      step={step}
      thumbAlignment="center"
      onValueChange={move}
      onValueCommit={([next]) => choose(next)}
      // Radix would follow every button of the mouse.
      onPointerDown={(event) => event.button !== 0 && event.preventDefault()}
      onLostPointerCapture={drop}
      className={cn('ui-slider', rest.inverted && 'is-inverted', className)}
      style={{ '--at': `${share * 100}%` } as CSSProperties}
      {...mark}
      {...rest}
    >
      <Radix.Thumb className="thumb" aria-label={name} aria-valuetext={valueText} />
    </Radix.Root>
  );
}
