import type { ReactNode } from 'react';
import { Slider, useChoice, type Act } from '@/components/ui';

interface SliderRowProps {
  label: string;
  /** Stands before the label. */
  sign?: ReactNode;
  value: number;
  min?: number;
  max: number;
  step?: number;
  /** The value as it is written beside the label. */
  text?: (value: number) => string;
  onCommit: Act<number>;
}

/** A slider under its name, with the value in figures. */
export function SliderRow({ label, sign, value, min = 0, max, step, text = String, onCommit }: SliderRowProps) {
  const { shown, mark, preview, choose } = useChoice(value, onCommit);
  return (
    <div className="slider-row" {...mark}>
      <span>{sign}{label}</span>
      <b>{text(shown)}</b>
      <Slider
        name={label}
        value={shown}
        valueText={text(shown)}
        min={min}
        max={max}
        step={step}
        onValueChange={preview}
        onValueCommit={choose}
      />
    </div>
  );
}
