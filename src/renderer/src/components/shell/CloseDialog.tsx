/*
 * Asks whether to quit, hide to the tray or stay, and lists what quitting would lose. Its state
 * lives in `useCloseQuestion`, so the title bar opens it with one `setState`, and that change
 * renders the list afresh. Each answer updates the store first and then tells the host through
 * `windowBridge`.
 */
import { useTranslation } from 'react-i18next';
import { Button, ConfirmDialog, Spinner, unsavedWork } from '@/components/ui';
import { useFirmwareUpgradeSession } from '@/store/firmware';
import { hasUnsavedDrawing } from '@/store/materials';
import { useCloseQuestion } from './closeQuestion';

/**
 * Clears `isQuitting` too, so a cancel during the wait removes the spinner, and `stay()` tells the
 * host.
 */
const onOpenChange = (isOpen: boolean) => {
  useCloseQuestion.setState({ isOpen, isQuitting: false });
  void window.windowBridge?.stay();
};

/** Asks each time whether the program should go on in the tray. */
export function CloseDialog() {
  const { t } = useTranslation();
  const { isOpen, isQuitting } = useCloseQuestion();
  const isUpgrading = useFirmwareUpgradeSession((state) => state.firmwareUploading);
  // Conditions that do not hold leave `false`, which the filter drops. A running upload and one
  // piece of unsaved work give two lines and the `danger` look.
  const losses = [
    isUpgrading && t('titleBar.firmwareUnfinished'),
    hasUnsavedDrawing() && t('titleBar.drawingUnsaved'),
    ...unsavedWork().map((name) => t('titleBar.workUnsaved', { name })),
  ].filter(Boolean);
  const hide = () => {
    onOpenChange(false);
    window.windowBridge?.minimize();
  };
  /** The dialog stays until the window has gone, which waits for a keyboard that is written to. */
  const quit = () => {
    useCloseQuestion.setState({ isQuitting: true });
    window.windowBridge?.close();
    return false;
  };
  return (
    <ConfirmDialog
      danger={losses.length > 0}
      open={isOpen}
      onOpenChange={onOpenChange}
      title={t('titleBar.closeConfirmTitle')}
      about={[t('titleBar.closeConfirmDesc'), ...losses].map((text) => (
        <span key={String(text)}>
          {text}
          <br />
        </span>
      ))}
      cancel={t('common.cancel')}
      instead={<Button onClick={hide}>{t('titleBar.minimizeToTray')}</Button>}
      act={
        <>
          {isQuitting && <Spinner size={14} />}
          {t('titleBar.exitApp')}
        </>
      }
      onAct={quit}
    />
  );
}
