import { Contrast, Eraser, Grid3x3, Heart } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { Button, type ButtonProps } from '@/components/ui';
import type { LayoutRow } from '@/data/deviceConfig';
import { heartCodes } from '@/data/musicModes';
import { useKeyboardSetting } from '@/store/device';
import { LightEffect } from '@shared/keyboard';
import { type LightSelecting, selectedIds, selectionOf } from '../useLightSelection';
import { WhyDimmed, type WhyDimmedProps } from '../WhyDimmed';
import { useIsMultiLightDevice, useSelectable } from './useSelectable';

interface KeySelectionControlsProps {
  rows: readonly LayoutRow[];
  selecting: LightSelecting;
  /** What is selected gets a colour there alone. The place of the buttons stays free elsewhere. */
  isBackLight: boolean;
}

const SelectButton = ({ why, ...button }: ButtonProps & Pick<WhyDimmedProps, 'why'>) => (
  <WhyDimmed why={why}>
    <Button {...button} />
  </WhyDimmed>
);

/** The quick ways to select what gets a colour. Where keys have several lights, the keyboard is told at once. */
export function KeySelectionControls({ rows, selecting, isBackLight }: KeySelectionControlsProps) {
  const { t } = useTranslation();
  const isMulti = useIsMultiLightDevice();
  const all = useSelectable(rows);
  const isOff = useKeyboardSetting('effect') !== LightEffect.CUSTOM;
  const { customSelectedKey, setCustomSelectedKey, commit } = selecting;
  const hasNothing = isOff || selectedIds(customSelectedKey).length === 0;

  const select = (isChosen: (key: (typeof all)[number]) => boolean, tells = isMulti) => {
    const selection = selectionOf(all.filter(isChosen).map(({ id }) => id));
    setCustomSelectedKey(selection);
    if (tells) commit(selection);
  };
  const className = isBackLight ? undefined : 'invisible';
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
        disabled={hasNothing}
        onClick={() => select(({ id }) => !customSelectedKey[id])}
      >
        <Contrast />
        {t('keyboardDriver.lightEffect.keyboardActions.invertSelection')}
      </SelectButton>
      <SelectButton why={why} className={className} disabled={hasNothing} onClick={() => select(() => false, true)}>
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
