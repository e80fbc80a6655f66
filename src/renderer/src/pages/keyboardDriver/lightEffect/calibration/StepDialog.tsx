/*
 * Asks about one reference colour at a time and lets the user lower the channels that look too
 * strong on the keyboard. The dialog holds no state of its own: the run, the screen and the
 * handlers all come from the calibration object. A slider goes through `change`, which stores the
 * value and sends the colour to the keyboard again, while `next` adds the values of this colour to
 * the totals and goes on.
 */
import { X } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { Button, Dialog, Tooltip } from '@/components/ui';
import { appToast } from '@/locales/appToast';
import { SliderRow } from '../panels/SliderRow';
import { CalibrationDialogHeaderBar, ChromaticProgress, colourStyle } from './parts';
import { CALIBRATION_COLORS, COLOR_CHOOSE_DATA, isLastStep, isLit } from './run';
import type { ColorCalibrating } from './useColorCalibration';

/**
 * Channel values run up to 255, so 255 reads as 100%, 129 as 51% and the lowest slider value, 3,
 * as 1%.
 */
const percent = (value: number) => `${Math.round((100 * value) / 255)}%`;

/**
 * A card toggles its channel, so several can be chosen at once. The index in COLOR_CHOOSE_DATA is
 * the channel number, which ties the order of that table to the rgb triples.
 */
function ChannelCards({ run, choose }: ColorCalibrating) {
  const { t } = useTranslation();
  const hint = t('keyboardDriver.lightEffect.calibration.biasDisabledHint');
  return (
    <div className="cards">
      {COLOR_CHOOSE_DATA.map(({ biasKey, color }, channel) => {
        const name = t(`keyboardDriver.lightEffect.calibration.biasOptions.${biasKey}`);
        // Yellow is [255, 255, 0], so blue is locked there. A value for an unlit channel would add
        // to its total, which is divided by the three colours that do light it.
        const isLocked = !isLit(run, channel);
        // The lock is only `aria-disabled`, because a button that is really disabled gets no click
        // and could not explain itself with the toast.
        return (
          <Tooltip key={biasKey} tip={isLocked && hint} delay={200}>
            <button
              type="button"
              style={colourStyle(color)}
              aria-pressed={run.chosen[channel]}
              aria-disabled={isLocked || undefined}
              aria-label={isLocked ? `${name}，${hint}` : name}
              onClick={() => (isLocked ? appToast.error('toast.colorZeroCannotSelect') : choose(channel))}
            >
              <i />
              {name}
            </button>
          </Tooltip>
        );
      })}
    </div>
  );
}

/**
 * Hiding a slider by its card leaves its value in the run, where it still counts. Steps of 2 from
 * 3 land exactly on 255, the untouched value.
 */
function Corrections(calibration: ColorCalibrating) {
  const { t } = useTranslation();
  const { run, change } = calibration;
  return (
    <>
      <p>{t('keyboardDriver.lightEffect.calibration.biasQuestion')}</p>
      <ChannelCards {...calibration} />
      {COLOR_CHOOSE_DATA.map(({ biasKey, color }, channel) =>
        run.chosen[channel] && (
          <SliderRow
            key={biasKey}
            sign={<i className="colour-dot" style={colourStyle(color)} />}
            min={3}
            max={255}
            step={2}
            label={t('keyboardDriver.lightEffect.calibration.biasOffset', {
              name: t(`keyboardDriver.lightEffect.calibration.biasOptions.${biasKey}`),
            })}
            value={run.values[channel]}
            text={percent}
            onCommit={(value) => change(channel, value)}
          />
        )
      )}
    </>
  );
}

/** Asks of each colour whether it looks right, and if not, what is too strong. */
export function StepDialog(calibration: ColorCalibrating) {
  const { t } = useTranslation();
  const { screen, run, isCorrecting, close, correct, back, next } = calibration;
  const { nameKey, color } = CALIBRATION_COLORS[run.step];
  const last = isLastStep(run) ? 'finishCalibration' : 'nextColor';
  // Going back only hides the sliders. The corrected values stay and count if the colour is then
  // accepted, whereas saying again that it is wrong starts from the reference colour.
  const actions = isCorrecting
    ? (
      <>
        <Button onClick={back}>{t('keyboardDriver.lightEffect.calibration.back')}</Button>
        <Button look="primary" onClick={next}>{t(`keyboardDriver.lightEffect.calibration.${last}`)}</Button>
      </>
    )
    : (
      <>
        <Button className="wrong" onClick={correct}>{t('keyboardDriver.lightEffect.calibration.wrongColor')}</Button>
        <Button look="primary" onClick={next} data-first>
          {t('keyboardDriver.lightEffect.calibration.looksCorrect')}
        </Button>
      </>
    );
  // Closing on this screen ends the run with NO_CORRECTION, so what was found for earlier colours
  // is dropped.
  return (
    <Dialog
      alert
      keeps={run.step > 0 || isCorrecting}
      open={screen === 'step'}
      onOpenChange={close}
      className="colour-calibration is-step"
      title={t('keyboardDriver.lightEffect.calibration.title')}
      actions={actions}
    >
      <div className="shown" style={colourStyle(color)}>
        <button type="button" aria-label={t('common.close')} onClick={close}>
          <X size={16} />
        </button>
        <b className={nameKey}>{t(`keyboardDriver.lightEffect.calibration.referenceColors.${nameKey}`)}</b>
      </div>
      <CalibrationDialogHeaderBar />
      <ChromaticProgress total={CALIBRATION_COLORS.length} current={run.step} />
      {isCorrecting ? <Corrections {...calibration} /> : <p>{t('keyboardDriver.lightEffect.calibration.question')}</p>}
    </Dialog>
  );
}
