/*
 * Offers the layer button for the rail: selecting it switches the keyboard to the default layer at
 * once, while restoring it first asks for confirmation. The outcome of a restore is reported
 * through tell, and a note appears while the keyboard's system mode is the Mac one.
 */
import { Grid2x2 } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { LayerButtonGroupRow } from '@/components/keyboard';
import { ConfirmDialog } from '@/components/ui';
import { useQuestion } from '@/hooks/useQuestion';
import { useKeyboardSetting, useKeyboardStore } from '@/store/device';
import { tell } from '@/store/edits';
import { restoreWindowsDefaultLayer, selectLayer } from '@/store/keymap';
import { useAdvancedKeyPage } from '../state/page';

/** Advanced keys live on one layer: choose it, or end them all. */
export function KeySelectionControls() {
  const { t } = useTranslation();
  const page = useAdvancedKeyPage();
  // Only lights the button; the restore can be requested whichever layer is current.
  const isCurrent = useKeyboardStore((state) => state.currentLayer === 'default');
  const worksAsMac = useKeyboardSetting('systemMode') === 1;
  const label = t('keyboardDriver.advancedKey.restoreKey.defaultLayerLabel');
  // Runs on confirmation, not when the restore is requested. The restore goes through page.during,
  // so the page knows of it while it is under way, and tell gets the resulting promise to announce
  // success or failure.
  const restoreAll = useQuestion(() =>
    void tell(page.during(restoreWindowsDefaultLayer()), {
      log: '[AdvancedKey] 恢复默认失败:',
      failure: 'toast.advancedKeyRestoreFailed',
      success: { text: 'toast.advancedKeyRestored' },
    })
  );
  return (
    <>
      <LayerButtonGroupRow
        icon={Grid2x2}
        label={label}
        isActive={isCurrent}
        ariaGroupLabel={t('keyboard.layers.ariaWindowsDefaultGroup')}
        restoreAriaLabel={t('keyboardDriver.advancedKey.restoreKey.ariaRestore', { layer: label })}
        onSelect={() => void selectLayer('default')}
        onRequestRestore={() => restoreAll.ask()}
      />
      {worksAsMac && <p className="text-xs">{t('keyboardDriver.advancedKey.macLayersInUse')}</p>}
      <ConfirmDialog
        {...restoreAll.dialog}
        danger
        title={t('keyboardDriver.advancedKey.restoreKey.allTitle')}
        about={t('keyboardDriver.advancedKey.restoreKey.layerDescription')}
        cancel={t('keyboardDriver.advancedKey.deleteDialog.cancel')}
        act={t('keyboardDriver.advancedKey.drawer.confirm')}
      />
    </>
  );
}
