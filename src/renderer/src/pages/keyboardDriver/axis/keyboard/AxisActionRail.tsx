/*
 * Gives the buttons beside the keyboard, which act on the selection and on the measuring mode.
 * Both come from contexts, so the rail must be drawn inside AxisCalibrationProvider and
 * AxisUiProvider.
 */
import { LogOut, RotateCcw, SlidersHorizontal } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { KeySelectionButtons } from '@/components/keyboard';
import { Button, ConfirmDialog, onItsWay } from '@/components/ui';
import { useQuestion } from '@/hooks/useQuestion';
import { useAxisCalibration } from '../measuring/AxisCalibrationProvider';
import { useAxisUi } from '../switches/AxisUiProvider';

/**
 * Leads out of a calibration while one runs, and into one otherwise. During the travel test it is
 * disabled: the test has to be ended with its own switch first.
 */
function CalibrationButton() {
  const { t } = useTranslation();
  const { mode, isChanging, enterCalibration, exitCalibration } = useAxisCalibration();
  const { selection } = useAxisUi();
  const enter = () => {
    // The selection goes at the click, before the mode is asked for. Nothing here brings it back
    // if the calibration does not begin.
    selection.clearSelection();
    enterCalibration();
  };
  if (mode === 'calibration') {
    return (
      <Button look="primary" onClick={exitCalibration} {...(isChanging && onItsWay)}>
        <LogOut />
        {t('keyboardDriver.axis.actions.exitCalibration')}
      </Button>
    );
  }
  // The props of onItsWay are spread last, so they win over those written before them.
  return (
    <Button disabled={mode === 'travelTest'} onClick={enter} {...(isChanging && onItsWay)}>
      <SlidersHorizontal />
      {t('keyboardDriver.axis.actions.enterCalibration')}
    </Button>
  );
}

/** Beside the keyboard: the factory's switches, quick ways to select keys, and the calibration. */
export function AxisActionRail() {
  const { t } = useTranslation();
  const { isSelectionLocked } = useAxisCalibration();
  const { selection, restoreAllAxisTypesToDefault } = useAxisUi();
  // The restoring is handed to the question and not to the button: a click there just asks, and
  // the dialog below gets its state from the same question.
  const restore = useQuestion(restoreAllAxisTypesToDefault);
  const title = t('keyboardDriver.axis.actions.restoreDefault');
  return (
    <>
      <Button title={title} disabled={isSelectionLocked} onClick={() => restore.ask()}>
        <RotateCcw />
        {title}
      </Button>
      <KeySelectionButtons selection={selection} page="axis" />
      <CalibrationButton />
      <ConfirmDialog
        {...restore.dialog}
        danger
        title={title}
        about={t('keyboardDriver.axis.actions.restoreDescription')}
        cancel={t('keyboardDriver.axis.actions.cancel')}
        act={t('keyboardDriver.axis.actions.confirm')}
      />
    </>
  );
}
