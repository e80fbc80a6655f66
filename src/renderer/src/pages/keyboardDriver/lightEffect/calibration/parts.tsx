/*
 * Holds the pieces that the calibration's dialogs and its switch are built from. The colours come
 * from CALIBRATION_COLORS and reach the style sheet as the custom property `--c`, so the strip and
 * the progress bar follow that table.
 */
import { Blend } from 'lucide-react';
import type { CSSProperties, ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { Switch } from '@/components/ui';
import { useKeyboardSetting } from '@/store/device';
import { InfoMark } from '../InfoMark';
import { saveSetting } from '../saving';
import { CALIBRATION_COLORS } from './run';

/** Lets a sheet use a colour of the tables. */
export const colourStyle = (colour: string) => ({ '--c': colour }) as CSSProperties;

export function CalibrationDialogHeaderBar({ children }: { children?: ReactNode }) {
  const { t } = useTranslation();
  return (
    <header className="calibration-head">
      <span>
        <Blend />
      </span>
      <b>{t('keyboardDriver.lightEffect.calibration.title')}</b>
      {children}
    </header>
  );
}

/** Whether the keyboard's light follows the calibration. */
export function CalibrationSwitchRow() {
  // Finishing the last colour also saves this setting as true, so the switch can turn on without
  // being touched here.
  const { t } = useTranslation();
  return (
    <div className="calibration-switch">
      <InfoMark text={t('keyboardDriver.lightEffect.calibration.toggleDescription')} />
      <Switch
        name={t('keyboardDriver.lightEffect.calibration.title')}
        checked={useKeyboardSetting('colourCalibration')}
        onCheckedChange={(on) => saveSetting('colourCalibration', on)}
      />
    </div>
  );
}

/** The four colours at the top of a dialog. */
export const ColourStrip = () => (
  <div className="colour-strip" aria-hidden>
    {CALIBRATION_COLORS.map(({ nameKey, color }) => <i key={nameKey} style={colourStyle(color)} />)}
  </div>
);

/**
 * `current` counts from 0 like the step of a run, and the text adds 1. `total` cuts the table, so
 * a number beyond its length draws no further marks.
 */
export function ChromaticProgress({ total, current }: { total: number; current: number }) {
  const { t } = useTranslation();
  // At step 2 white and yellow are past, cyan is now, and purple gets no class.
  const stateOf = (step: number) => (step < current ? 'is-past' : step === current ? 'is-now' : undefined);
  return (
    <div className="chromatic-progress">
      <div>
        {CALIBRATION_COLORS.slice(0, total).map(({ nameKey, color }, step) => (
          <i key={nameKey} className={stateOf(step)} style={colourStyle(color)} />
        ))}
      </div>
      <span>{t('keyboardDriver.lightEffect.calibration.stepProgress', { current: current + 1, total })}</span>
    </div>
  );
}
