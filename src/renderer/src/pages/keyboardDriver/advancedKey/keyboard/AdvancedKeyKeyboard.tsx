/*
 * Draws the connected keyboard on its stage, with the layer controls on the rail. The grid appears
 * only once a layout is resolved. Being memoised without props, it is redrawn by its own hooks,
 * not by renders of the page around it.
 */
import { memo } from 'react';
import { useTranslation } from 'react-i18next';
import { DeviceStage } from '@/components/keyboard';
import { useResolvedDeviceKeyboardLayout } from '@/components/keyboard/useResolvedKeyboardLayout';
import { KeyboardGrid } from './KeyboardGrid';
import { KeySelectionControls } from './KeySelectionControls';

/** The connected keyboard with the modes of its advanced keys. */
export const AdvancedKeyKeyboard = memo(() => {
  const { t } = useTranslation();
  const { keyboard } = useResolvedDeviceKeyboardLayout();
  return (
    <DeviceStage
      layout={keyboard}
      noLayout={t('keyboardDriver.pressKey.keyboardActions.noLayout')}
      rail={<KeySelectionControls />}
    >
      {keyboard && <KeyboardGrid {...keyboard} />}
    </DeviceStage>
  );
});
