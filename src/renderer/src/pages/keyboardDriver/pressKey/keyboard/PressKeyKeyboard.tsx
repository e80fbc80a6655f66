import { useTranslation } from 'react-i18next';
import { DeviceStage } from '@/components/keyboard';
import { useResolvedDeviceKeyboardLayout } from '@/components/keyboard/useResolvedKeyboardLayout';
import { KeyboardGrid } from './KeyboardGrid';
import { KeySelectionControls } from './KeySelectionControls';

/** The connected keyboard on the layer that is shown, with the choice of layers beside it. */
export function PressKeyKeyboard() {
  const { t } = useTranslation();
  const { keyboard } = useResolvedDeviceKeyboardLayout();
  return (
    <DeviceStage layout={keyboard} noLayout={t('keyboard.layers.noLayout')} rail={<KeySelectionControls />}>
      {keyboard && <KeyboardGrid {...keyboard} />}
    </DeviceStage>
  );
}
