import { useTranslation } from 'react-i18next';
import { Button, ConfirmDialog } from '@/components/ui';
import { hasUnsavedDrawing } from '@/store/materials';

interface CloseDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
}

/** Asks each time whether the program should go on in the tray. */
export function CloseDialog({ open, onOpenChange }: CloseDialogProps) {
  const { t } = useTranslation();
  const isUnsaved = hasUnsavedDrawing();
  const hide = () => {
    onOpenChange(false);
    window.windowBridge?.minimize();
  };
  /** The dialog stays until the window has gone. */
  const quit = () => {
    window.windowBridge?.close();
    return false;
  };
  return (
    <ConfirmDialog
      danger={isUnsaved}
      open={open}
      onOpenChange={onOpenChange}
      title={t('titleBar.closeConfirmTitle')}
      about={
        <>
          {t('titleBar.closeConfirmDesc')}
          {isUnsaved && <br />}
          {isUnsaved && t('titleBar.drawingUnsaved')}
        </>
      }
      cancel={t('common.cancel')}
      instead={<Button onClick={hide}>{t('titleBar.minimizeToTray')}</Button>}
      act={t('titleBar.exitApp')}
      onAct={quit}
    />
  );
}
