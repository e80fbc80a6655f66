/*
 * Connects one travel value to a slider, converting between the steps of the keyboard and the
 * millimetres of the slider. Dragging previews a change, letting go or typing commits it, and
 * small steps go to `commitSoon`, as many may follow each other. With a `warning`, values below
 * its bound come to `refuse` instead and are committed only after the question is confirmed.
 */
import type { ReactNode } from 'react';
import { useStore } from 'zustand';
import { ConfirmDialog } from '@/components/ui';
import { useQuestion } from '@/hooks/useQuestion';
import { type KeyTravel, toMillimetres, toSteps } from '@shared/keyboard';
import { useKeyTravelData, useShownTravel, useTravelChange } from '../state/KeyTravelData';
import type { TravelChange } from '../state/travelEdits';
import type { SliderVariant } from '../state/useTravelLimits';
import { TravelSlider } from './TravelSlider';

/**
 * Names the fields that are lengths, so that each can be converted with `keyStep`.
 */
type Length = Exclude<keyof KeyTravel, 'isRapidTrigger' | 'switchType'>;

/**
 * Picks the range and scale of each value. Press and release share one, as do the two rapid
 * values.
 */
const variants: Record<Length, SliderVariant> = {
  press: 'standard',
  release: 'standard',
  rapidPress: 'fast',
  rapidRelease: 'fast',
  bottomDeadZone: 'baseDeadZone',
  topDeadZone: 'topDeadZone',
};

/** Asks before a value is set that is hardly usable. */
interface Warning {
  /** In millimetres. */
  below: number;
  title: string;
  about: string;
  cancel: string;
  act: string;
  /** Cancelling shows the last value again; otherwise the refused one stays until another comes. */
  restores?: boolean;
}

interface TravelColumnProps {
  of: Length;
  label: string;
  /** Stands beside the label. */
  hint?: ReactNode;
  disabled?: boolean;
  warning?: Warning;
  /** Stands under the slider. */
  children?: ReactNode;
}

/** One travel value of the selected keys. */
export function TravelColumn({ of, label, hint, disabled, warning, children }: TravelColumnProps) {
  const { limits, edits, selection } = useKeyTravelData();
  const travel = useShownTravel();
  const changeOf = useTravelChange();
  // The question carries the whole change, made when the value was refused, so confirming commits
  // just that.
  const { ask, dialog } = useQuestion<TravelChange>((refused) => void edits.commit(refused), () => {
    if (warning?.restores) edits.renew();
  });
  const isOnItsWay = useStore(edits.store, ({ underWay }) => underWay.some(({ values }) => of in values));

  const { keyStep } = limits;
  const variant = variants[of];
  const range = limits.ranges[variant];
  // The bottom dead zone takes its part off the end of the way, reckoned in steps to stay on whole
  // ones. With a maximum of 4 mm, steps of 0.01 mm and a dead zone of 50 steps, 400 - 50 = 350
  // steps leave 3.5 mm. Without a dead zone the slider uses its full range.
  const largest = variant === 'standard' && travel.bottomDeadZone
    ? toMillimetres(toSteps(range.max, keyStep) - travel.bottomDeadZone, keyStep)
    : undefined;
  const change = (millimetres: number) => changeOf({ [of]: toSteps(millimetres, keyStep) });

  // A dragged or typed value is put on show before the question, so that it can be seen while
  // deciding. A small step is asked about without being shown.
  const refuse = (millimetres: number, isStep: boolean) => {
    const meant = change(millimetres);
    if (!isStep) {
      edits.preview(meant);
      edits.leavePreview();
    }
    ask(meant);
  };
  return (
    <div className="travel-column">
      <div className="name">{label}{hint}</div>
      <TravelSlider
        name={label}
        range={range}
        largest={largest}
        value={toMillimetres(travel[of], keyStep)}
        owner={selection.selectedKeyIndices}
        disabled={disabled}
        isOnItsWay={isOnItsWay}
        isRefused={warning && ((millimetres) => millimetres < warning.below)}
        onRefuse={refuse}
        onPreview={(millimetres) => edits.preview(change(millimetres))}
        onPreviewEnd={edits.endPreview}
        onCommit={(millimetres) => edits.commit(change(millimetres))}
        onStep={(millimetres) => edits.commitSoon(change(millimetres))}
      />
      {children}
      {warning && (
        <ConfirmDialog
          {...dialog}
          title={warning.title}
          about={warning.about}
          cancel={warning.cancel}
          act={warning.act}
        />
      )}
    </div>
  );
}
