import { type CSSProperties, memo, type ReactNode, useLayoutEffect, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { Field, Slider, Stepper, useTypedNumber } from '@/components/ui';
import { type EditTarget, editTarget, withTarget } from '@/store/edits';
import { decimalsOf, snap } from '@shared/keyboard';
import type { SliderRange } from '../state/useTravelLimits';
import type { Tick } from './ticks';
import './travelSlider.css';

/** Widths of the number field, in rem. */
const MIN_INPUT_WIDTH_REM = 3.125;
const INPUT_CHAR_WIDTH = 0.9;
/** Of one character at the scale, in rem. */
const LABEL_CHAR_WIDTH = 0.4;

/** The thumb goes where the key points: up, to smaller values. */
const pages: Readonly<Record<string, number>> = { PageUp: -10, PageDown: 10 };

const Ticks = memo(({ ticks }: { ticks: readonly Tick[] }) => (
  <div className="ticks" aria-hidden>
    {ticks.map(({ kind, at, label }) => (
      <span key={at} className={`is-${kind}`} style={{ top: `${at}%` }}>{label}</span>
    ))}
  </div>
));

interface TravelSliderProps {
  /** Accessible name of the thumb. */
  name: string;
  range: SliderRange;
  /** Where something else takes a part of the range: no larger value is shown or chosen. */
  largest?: number;
  /** In millimetres, as everything here. */
  value: number;
  /** What the value belongs to. When that changes, a number still being typed is taken first. */
  owner: unknown;
  disabled?: boolean;
  isOnItsWay?: boolean;
  /** Such a value is handed to `onRefuse` in place of being committed. */
  isRefused?: (value: number) => boolean;
  /** While the thumb is dragged, and when it is let go. */
  onPreview: (value: number) => void;
  onPreviewEnd: () => void;
  /** After a drag or a typed number. */
  onCommit: (value: number) => unknown;
  /** After each small step, of which many may follow each other. */
  onStep: (value: number) => void;
  /** `isStep`: it would have been the next step down. */
  onRefuse?: (value: number, isStep: boolean) => void;
}

/** The way of a key from top to bottom, with the value beside the thumb. */
export function TravelSlider(props: TravelSliderProps): ReactNode {
  const {
    name,
    range,
    value,
    owner,
    disabled,
    isOnItsWay,
    isRefused,
    onPreview,
    onPreviewEnd,
    onCommit,
    onStep,
    onRefuse,
  } = props;
  const { min, max, step, decimals } = range;
  const largest = Math.max(min, Math.min(max, props.largest ?? max));
  const shown = props.largest === undefined ? value : Math.min(value, largest);
  const { t } = useTranslation();
  const typedAt = useRef<EditTarget>(undefined);
  const isByKey = useRef(false);

  const bounded = (next: number) => Number(Math.min(largest, Math.max(min, next)).toFixed(decimals));
  const settle = (next: number, isStep: boolean) => {
    if (isRefused?.(next) && (!isStep || next < shown)) return onRefuse!(next, isStep);
    return isStep ? onStep(next) : onCommit(next);
  };
  // A preset sets what lies between two steps.
  const scale = { step, decimals: Math.max(decimals, decimalsOf(shown)), downward: true };
  const { field, finish, stepBy } = useTypedNumber(shown, scale, (number, isStep) => {
    const isFromShown = isStep && Number(field.value) === shown;
    const next = bounded(range.isGrid && !isFromShown ? snap(number, min, max, step) : number);
    if (!isStep || next !== shown) void withTarget(isStep ? editTarget() : typedAt.current, () => settle(next, isStep));
  });

  const unfinished = useRef(finish);
  useLayoutEffect(() => () => unfinished.current(), [owner]);
  useLayoutEffect(() => {
    unfinished.current = finish;
  });

  const text = field.value;
  const share = max > min ? (Math.min(max, Math.max(min, shown)) - min) / (max - min) : 0;
  return (
    <div
      className="travel-slider"
      style={{ '--at': share, '--label': `${LABEL_CHAR_WIDTH * range.labelWidth}rem` } as CSSProperties}
      data-disabled={disabled || undefined}
      onKeyDownCapture={(event) => {
        isByKey.current = true;
        if (!(event.key in pages)) return;
        event.preventDefault();
        stepBy(pages[event.key]);
      }}
      onPointerDownCapture={() => {
        isByKey.current = false;
      }}
      onLostPointerCapture={onPreviewEnd}
    >
      <Ticks ticks={range.ticks} />
      <Slider
        orientation="vertical"
        inverted
        name={name}
        valueText={`${text} mm`}
        value={shown}
        min={min}
        max={max}
        step={step}
        disabled={disabled}
        onValueChange={(next) => {
          if (!isByKey.current) onPreview(bounded(next));
        }}
        onValueCommit={(next) => settle(bounded(next), isByKey.current)}
      />
      <i className="pointer" />
      <div className="reading" data-on-its-way={isOnItsWay ? '' : undefined}>
        <Stepper
          downward
          onStep={stepBy}
          disabled={disabled}
          atMin={Number(text) <= min}
          atMax={Number(text) >= largest}
          decreaseName={t('keyboardDriver.keyTravel.sliderAria.decrease')}
          increaseName={t('keyboardDriver.keyTravel.sliderAria.increase')}
        />
        <Field size="sm">
          <input
            {...field}
            disabled={disabled}
            aria-label={t('keyboardDriver.keyTravel.sliderAria.inputMm')}
            aria-description={name}
            aria-valuemin={min}
            aria-valuemax={largest}
            style={{ width: `${Math.max(MIN_INPUT_WIDTH_REM, text.length * INPUT_CHAR_WIDTH)}rem` }}
            onInput={() => {
              typedAt.current = editTarget();
            }}
          />
        </Field>
        mm
      </div>
    </div>
  );
}
