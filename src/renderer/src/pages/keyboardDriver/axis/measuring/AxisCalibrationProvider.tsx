import { createContext, type ReactNode, useContext } from 'react';
import { useTranslation } from 'react-i18next';
import { ConfirmDialog } from '@/components/ui';
import { CalibrationCompleteDialog } from './CalibrationCompleteDialog';
import { useMeasuring } from './useMeasuring';

type Measuring = ReturnType<typeof useMeasuring>;

const AxisCalibrationContext = createContext<Measuring | null>(null);

export function useAxisCalibration(): Measuring {
  const measuring = useContext(AxisCalibrationContext);
  if (!measuring) throw new Error('useAxisCalibration must be used within AxisCalibrationProvider');
  return measuring;
}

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

/** Calibration of the switches and the travel test, with the dialogs that belong to them. */
export function AxisCalibrationProvider({ children }: { children: ReactNode }) {
  const measuring = useMeasuring();
  return (
    <AxisCalibrationContext value={measuring}>
      {children}
      <AxisLightConflictDialog {...measuring.conflict} />
      <CalibrationCompleteDialog
        open={measuring.isComplete}
        onConfirm={measuring.exitCalibration}
        onContinue={measuring.goOn}
      />
    </AxisCalibrationContext>
  );
}
