import { Grid2x2 } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { LayerButtonGroupRow } from '@/components/keyboard';
import { ConfirmDialog } from '@/components/ui';
import { useOpening } from '@/hooks/useOpening';
import { useOtherProfile } from '@/hooks/useOtherProfile';
import { useKeyboardStore } from '@/store/device';
import { tell } from '@/store/edits';
import { restoreWindowsDefaultLayer, selectLayer } from '@/store/keymap';
import { useAdvancedKeyPage } from '../state/page';

/** Advanced keys live on one layer: choose it, or end them all. */
export function KeySelectionControls() {
  const { t } = useTranslation();
  const page = useAdvancedKeyPage();
  const isCurrent = useKeyboardStore((state) => state.currentLayer === 'default');
  const restore = useOpening<'default'>();
  const label = t('keyboardDriver.advancedKey.restoreKey.defaultLayerLabel');
  const restoreAll = () => tell(page.during(restoreWindowsDefaultLayer()), {
    log: '[AdvancedKey] 恢复默认失败:',
    failure: 'toast.advancedKeyRestoreFailed',
    success: { text: 'toast.advancedKeyRestored' },
  });
  return (
    <>
      <LayerButtonGroupRow
        icon={Grid2x2}
        label={label}
        isActive={isCurrent}
        ariaGroupLabel={t('keyboard.layers.ariaWindowsDefaultGroup')}
        restoreAriaLabel={t('keyboardDriver.advancedKey.restoreKey.ariaRestore', { layer: label })}
        onSelect={() => void selectLayer('default')}
        onRequestRestore={() => restore.show('default')}
      />
      <RestoreDialog {...restore} onConfirm={() => void restoreAll()} />
    </>
  );
}

interface RestoreDialogProps {
  open: boolean;
  close: () => void;
  /** Goes on behind the dialog, which closes at once. */
  onConfirm: () => void;
}

/** Asks before one advanced key or all of them end. */
export function RestoreDialog({ open, close, onConfirm }: RestoreDialogProps) {
  const { t } = useTranslation();
  useOtherProfile(close);
  return (
    <ConfirmDialog
      open={open}
      onOpenChange={close}
      danger
      title={t('keyboardDriver.advancedKey.restoreKey.allTitle')}
      about={t('keyboardDriver.advancedKey.restoreKey.layerDescription')}
      cancel={t('keyboardDriver.advancedKey.deleteDialog.cancel')}
      act={t('keyboardDriver.advancedKey.drawer.confirm')}
      onAct={onConfirm}
    />
  );
}
