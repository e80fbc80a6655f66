import { memo } from 'react';
import { useTranslation } from 'react-i18next';
import { KeyboardStage } from '@/components/keyboard';
import { useResolvedDeviceKeyboardLayout } from '@/components/keyboard/useResolvedKeyboardLayout';
import { useKeyboardDriverSyncStore } from '@/store/device/refresh';
import { KeyboardGrid } from './KeyboardGrid';
import { KeySelectionControls } from './KeySelectionControls';

/** The connected keyboard with the modes of its advanced keys. */
export const AdvancedKeyKeyboard = memo(() => {
  const { t } = useTranslation();
  const { keyboard } = useResolvedDeviceKeyboardLayout();
  const synced = useKeyboardDriverSyncStore((state) => state.isShown);
  const texts = {
    noLayout: t('keyboardDriver.pressKey.keyboardActions.noLayout'),
    loading: t('keyboard.layoutLoading'),
    syncing: t('keyboard.syncingDevice'),
  };
  return (
    <KeyboardStage layout={keyboard} synced={synced} texts={texts} rail={<KeySelectionControls />}>
      {keyboard && <KeyboardGrid {...keyboard} />}
    </KeyboardStage>
  );
});
