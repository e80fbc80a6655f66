/*
 * Offers the button that starts colour calibration and the dialogs the user passes through. The
 * useColorCalibration hook holds the course of it: its screen value decides which dialog is open,
 * and the buttons call its functions to move on. A conflict with running services is settled in
 * one dialog, the introduction starts the run, StepDialog has the steps, and the last dialog ends
 * it or begins again. The dialogs here keep no state of their own.
 */
import { Blend, CircleCheck } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { Button, Dialog } from '@/components/ui';
import './calibration.css';
import { CalibrationDialogHeaderBar, CalibrationSwitchRow, ColourStrip, colourStyle } from './parts';
import { CALIBRATION_COLORS } from './run';
import { StepDialog } from './StepDialog';
import { type ColorCalibrating, useColorCalibration, useRunningServices } from './useColorCalibration';

/**
 * Matched by position with the translated conflict labels and with the result of
 * useRunningServices. The three must keep the same order, and a further service needs an entry in
 * each.
 */
const serviceColours = ['var(--family-purple)', 'var(--family-cyan)'];

/**
 * Asks before running services are stopped for the calibration. Cancelling only calls close;
 * resolveConflict is reached through the primary button alone.
 */
function ConflictDialog({ screen, close, resolveConflict }: ColorCalibrating) {
  const { t } = useTranslation();
  const running = useRunningServices();
  // With returnObjects the translation yields a list, not a string, so each language has to supply
  // an array here. If running is [false, true], only the second label is listed, with the cyan
  // dot.
  const names = t('keyboardDriver.lightEffect.calibration.conflictLabels', { returnObjects: true });
  const actions = (
    <>
      <Button onClick={close}>{t('keyboardDriver.lightEffect.calibration.cancel')}</Button>
      <Button look="primary" onClick={resolveConflict}>
        {t('keyboardDriver.lightEffect.calibration.stopAndContinue')}
      </Button>
    </>
  );
  return (
    <Dialog
      alert
      open={screen === 'conflict'}
      onOpenChange={close}
      className="colour-calibration"
      title={t('keyboardDriver.lightEffect.calibration.title')}
      actions={actions}
    >
      <ColourStrip />
      <CalibrationDialogHeaderBar />
      <p>{t('keyboardDriver.lightEffect.calibration.conflictWarning')}</p>
      <ul className="services">
        {names.map((name, at) =>
          running[at] && (
            <li key={name}>
              <i className="colour-dot" style={colourStyle(serviceColours[at])} />
              {name}
            </li>
          )
        )}
      </ul>
      <p className="ui-help">{t('keyboardDriver.lightEffect.calibration.conflictHint')}</p>
    </Dialog>
  );
}

/**
 * The introduction before the run. Its paragraphs come from the translation as a list, and each
 * text serves as its own React key, so no two paragraphs of one language may be alike.
 */
function TipsDialog({ screen, close, start }: ColorCalibrating) {
  const { t } = useTranslation();
  const actions = (
    <>
      <Button onClick={close}>{t('keyboardDriver.lightEffect.calibration.cancel')}</Button>
      <Button look="primary" onClick={start}>{t('keyboardDriver.lightEffect.calibration.startCalibration')}</Button>
    </>
  );
  return (
    <Dialog
      alert
      open={screen === 'tips'}
      onOpenChange={close}
      className="colour-calibration is-wide"
      title={t('keyboardDriver.lightEffect.calibration.title')}
      actions={actions}
    >
      <ColourStrip />
      <CalibrationDialogHeaderBar>
        <CalibrationSwitchRow />
      </CalibrationDialogHeaderBar>
      <ol className="paragraphs">
        {t('keyboardDriver.lightEffect.calibration.introParagraphs', { returnObjects: true })
          .map((paragraph) => <li key={paragraph}>{paragraph}</li>)}
      </ol>
    </Dialog>
  );
}

/**
 * Shown when the run is over, with a swatch for each of CALIBRATION_COLORS. That list comes from
 * run, so a colour added there appears here too and needs a name under referenceColors in the
 * translations.
 */
function CompleteDialog({ screen, close, recalibrate }: ColorCalibrating) {
  const { t } = useTranslation();
  const actions = (
    <>
      <Button look="ghost" size="sm" onClick={recalibrate}>
        {t('keyboardDriver.lightEffect.calibration.recalibrate')}
      </Button>
      <Button look="primary" onClick={close}>{t('keyboardDriver.lightEffect.calibration.done')}</Button>
    </>
  );
  return (
    <Dialog
      alert
      keeps
      open={screen === 'complete'}
      onOpenChange={close}
      className="colour-calibration is-narrow"
      title={t('keyboardDriver.lightEffect.calibration.title')}
      actions={actions}
    >
      <ColourStrip />
      <CalibrationDialogHeaderBar>
        <CalibrationSwitchRow />
      </CalibrationDialogHeaderBar>
      <div className="complete">
        <span>
          <CircleCheck size={24} />
        </span>
        <b>{t('keyboardDriver.lightEffect.calibration.completeTitle')}</b>
        <p className="ui-help">{t('keyboardDriver.lightEffect.calibration.completeSubtitle')}</p>
        <div>
          {CALIBRATION_COLORS.map(({ nameKey, color }) => (
            <i
              key={nameKey}
              style={colourStyle(color)}
              title={t(`keyboardDriver.lightEffect.calibration.referenceColors.${nameKey}`)}
            />
          ))}
        </div>
      </div>
    </Dialog>
  );
}

/** Corrects the colours of the keyboard's lights. `onShow` hears which colour the whole keyboard shows meanwhile. */
export function ColorCalibration({ onShow }: { onShow: (colour?: string) => void }) {
  const { t } = useTranslation();
  // Called once here and spread into all the dialogs, so they act on the same calibration. The
  // three dialogs above each compare screen with a different word, so at most one of them is open
  // at a time.
  const calibration = useColorCalibration(onShow);
  return (
    <>
      <Button onClick={calibration.enter}>
        <Blend />
        {t('keyboardDriver.lightEffect.calibration.title')}
      </Button>
      <ConflictDialog {...calibration} />
      <TipsDialog {...calibration} />
      <StepDialog {...calibration} />
      <CompleteDialog {...calibration} />
    </>
  );
}
