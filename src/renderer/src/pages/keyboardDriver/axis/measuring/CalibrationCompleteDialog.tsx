import { useEffect, useEffectEvent, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Button, Dialog } from '@/components/ui';

const OPENING_MS = 200;
const SECOND_MS = 1000;
/** The zero can be seen. */
const END_MS = 100;

/** Counts down while `isRunning`, and stays where it ended: the dialog can still be seen then. */
function useCountdown(isRunning: boolean, from: number, onEnd: () => void): number {
  const [left, setLeft] = useState(from);
  const end = useEffectEvent(onEnd);
  useEffect(() => {
    if (!isRunning) return undefined;
    let seconds = from;
    setLeft(from);
    const tick = () => {
      seconds -= 1;
      setLeft(seconds);
      timer = setTimeout(seconds > 0 ? tick : () => end(), seconds > 0 ? SECOND_MS : END_MS);
    };
    let timer = setTimeout(tick, OPENING_MS + SECOND_MS);
    return () => clearTimeout(timer);
  }, [isRunning, from]);
  return left;
}

interface CalibrationCompleteDialogProps {
  open: boolean;
  initialSeconds?: number;
  /** Leaves by itself in the end, unless the user wants things to stand still. */
  autoConfirmOnComplete?: boolean;
  onConfirm: () => void;
  onContinue: () => void;
}

/** Every key is calibrated: the mode ends soon, unless somebody wants to go on. */
export function CalibrationCompleteDialog(
  { open, initialSeconds = 5, autoConfirmOnComplete = true, onConfirm, onContinue }: CalibrationCompleteDialogProps,
) {
  const { t } = useTranslation();
  const [isStill] = useState(() => window.matchMedia('(prefers-reduced-motion: reduce)').matches);
  const timeLeft = useCountdown(open && autoConfirmOnComplete && !isStill, initialSeconds, onConfirm);
  const actions = (
    <>
      <Button onClick={onContinue}>{t('keyboardDriver.axis.calibrationComplete.continue')}</Button>
      <Button look="danger" onClick={onConfirm}>
        {timeLeft} {t('keyboardDriver.axis.calibrationComplete.exitNow')}
      </Button>
    </>
  );
  return (
    <Dialog
      open={open}
      onOpenChange={onContinue}
      actions={actions}
      title={t('keyboardDriver.axis.calibrationComplete.title', { timeLeft })}
    />
  );
}
