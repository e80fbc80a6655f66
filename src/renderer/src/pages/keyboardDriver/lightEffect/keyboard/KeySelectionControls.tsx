/*
 * Draws four buttons that select all lights, the opposite of the selection, none, or the keys of a
 * heart. Each one is a test applied to the selectable lights, and the lights that pass replace the
 * selection in a single commit. They work only in the custom effect.
 */
import { Contrast, Eraser, Grid3x3, Heart } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { Button, type ButtonProps } from '@/components/ui';
import type { LayoutRow } from '@/data/deviceConfig';
import { heartCodes } from '@/data/musicModes';
import { useKeyboardSetting } from '@/store/device';
import { LightEffect, type LightSelection } from '@shared/keyboard';
import { selectedIds, selectionOf, withReplaced } from '../lightSelection';
import type { LightSelecting } from '../useLightSelection';
import { WhyDimmed, type WhyDimmedProps } from '../WhyDimmed';
import { useSelectable } from './useSelectable';

interface KeySelectionControlsProps {
  rows: readonly LayoutRow[];
  selecting: LightSelecting;
  /** What is selected gets a colour there alone. The place of the buttons stays free elsewhere. */
  isBackLight: boolean;
}

/**
 * The wrapper lies around the button, so the reason can be given while the button itself is
 * disabled.
 */
const SelectButton = ({ why, ...button }: ButtonProps & Pick<WhyDimmedProps, 'why'>) => (
  <WhyDimmed why={why}>
    <Button {...button} />
  </WhyDimmed>
);

/** The quick ways to select what gets a colour. */
export function KeySelectionControls({ rows, selecting, isBackLight }: KeySelectionControlsProps) {
  const { t } = useTranslation();
  const all = useSelectable(rows);
  const isOff = useKeyboardSetting('effect') !== LightEffect.CUSTOM;
  const { now, commit } = selecting;
  // Clearing passes the breathing lights as well, so it is available when lights breathe but none
  // is selected. Inverting looks at the selection alone.
  const hasNothing = (lights: LightSelection) => isOff || selectedIds(lights).length === 0;

  // Inverting a full selection leaves nothing that passes the test, so it commits an empty one,
  // just as clearing does.
  const select = (isChosen: (key: (typeof all)[number]) => boolean) =>
    commit(withReplaced(now, selectionOf(all.filter(isChosen).map(({ id }) => id))));
  // Hidden this way, the buttons keep their space but cannot be clicked or focused.
  const className = isBackLight ? undefined : 'invisible';
  // Only the wrong effect gets a reason; a button that is dimmed for want of a selection has `why`
  // false.
  const why = isOff && t('keyboardDriver.lightEffect.keyboardActions.needsCustomEffect');
  return (
    <>
      <SelectButton why={why} className={className} disabled={isOff} onClick={() => select(() => true)}>
        <Grid3x3 />
        {t('keyboardDriver.lightEffect.keyboardActions.selectAll')}
      </SelectButton>
      <SelectButton
        why={why}
        className={className}
        disabled={hasNothing(now.selected)}
        onClick={() => select(({ id }) => !now.selected[id])}
      >
        <Contrast />
        {t('keyboardDriver.lightEffect.keyboardActions.invertSelection')}
      </SelectButton>
      <SelectButton
        why={why}
        className={className}
        disabled={hasNothing({ ...now.breathing, ...now.selected })}
        onClick={() => select(() => false)}
      >
        <Eraser />
        {t('keyboardDriver.lightEffect.keyboardActions.clearSelection')}
      </SelectButton>
      <SelectButton
        why={why}
        className={className}
        disabled={isOff}
        onClick={() => select(({ code }) => code !== undefined && heartCodes.has(code))}
      >
        <Heart />
        {t('keyboardDriver.lightEffect.keyboardActions.heartKeys')}
      </SelectButton>
    </>
  );
}
