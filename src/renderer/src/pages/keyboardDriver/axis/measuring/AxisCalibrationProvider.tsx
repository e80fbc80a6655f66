/*
 * Shares the result of one useMeasuring call with the axis page and draws the dialogs that ask
 * about it. Children read it through useAxisCalibration, while the dialogs get their parts as
 * props from the same object. So a dialog and the buttons on the page see the same mode and call
 * the same functions.
 */
import { createContext, type ReactNode, useContext } from 'react';
import { useTranslation } from 'react-i18next';
import { ConfirmDialog } from '@/components/ui';
import { useDeviceInfoStore } from '@/store/activeDevice';
import { CalibrationCompleteDialog } from './CalibrationCompleteDialog';
import { useMeasuring } from './useMeasuring';

/**
 * Taken from the hook itself, so what is added there reaches the readers of the context without a
 * second declaration.
 */
type Measuring = ReturnType<typeof useMeasuring>;

const AxisCalibrationContext = createContext<Measuring | null>(null);

/**
 * Throws outside the provider instead of returning null, so callers can take the result apart
 * without a check.
 */
export function useAxisCalibration(): Measuring {
  const measuring = useContext(AxisCalibrationContext);
  if (!measuring) throw new Error('useAxisCalibration must be used within AxisCalibrationProvider');
  return measuring;
}

/**
 * The labels are joined into one text, such as "music、preview". about may be undefined, and then
 * the text gets no list.
 */
function AxisLightConflictDialog({ open, close, about, accept }: Measuring['conflict']) {
  const { t } = useTranslation();
  return (
    <ConfirmDialog
      open={open}
      onOpenChange={close}
      title={t('keyboardDriver.axis.conflict.title')}
      about={t('keyboardDriver.axis.conflict.description', { listText: about?.labels.join('、') })}
      cancel={t('keyboardDriver.axis.conflict.cancel')}
      act={t('keyboardDriver.axis.conflict.continue')}
      onAct={accept}
    />
  );
}

/** A key was pressed that would end the mode, if it is not one that is tried. */
function LeaveDialog({ mode, calibrated, leaving }: Measuring) {
  const { t } = useTranslation();
  const { keySize } = useDeviceInfoStore((state) => state.deviceInfoData);
  // Whatever is not the travel test gets the words of the calibration, with a count such as
  // "calibrated: 40 / 84".
  const isTest = mode === 'travelTest';
  return (
    <ConfirmDialog
      {...leaving}
      title={t(isTest ? 'keyboardDriver.axis.travelTest.label' : 'keyboardDriver.axis.actions.exitCalibration')}
      about={isTest
        ? t('axis.travelTestInProgress')
        : `${t('keyboardDriver.axis.keyStatus.calibrated')}: ${calibrated.size} / ${keySize}`}
      cancel={t('keyboardDriver.axis.actions.cancel')}
      act={t('keyboardDriver.axis.calibrationComplete.exitNow')}
    />
  );
}

/** Calibration of the switches and the travel test, with the dialogs that belong to them. */
export function AxisCalibrationProvider({ children }: { children: ReactNode }) {
  const measuring = useMeasuring();
  // If left alone, the last dialog calls exitCalibration by itself: from 5 seconds it reaches zero
  // after 5200 ms and exits 100 ms later. With reduced motion it waits for the user.
  return (
    <AxisCalibrationContext value={measuring}>
      {children}
      <AxisLightConflictDialog {...measuring.conflict} />
      <LeaveDialog {...measuring} />
      <CalibrationCompleteDialog
        open={measuring.isComplete}
        onConfirm={measuring.exitCalibration}
        onContinue={measuring.goOn}
      />
    </AxisCalibrationContext>
  );
}
