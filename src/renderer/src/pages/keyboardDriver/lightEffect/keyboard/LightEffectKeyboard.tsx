/*
 * Puts the connected keyboard on a stage, with the key grid as its content, the selection and
 * calibration controls in the rail, and a flash panel under it for one product. The selection
 * comes in through `selecting` and is handed unchanged to grid, rail and flash panel, so that they
 * work on the same state. The one state kept here is `reference`, which calibration sets through
 * `onShow` and the grid receives.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { DeviceStage } from '@/components/keyboard';
import {
  useResolvedDeviceKeyboardLayout,
  useResolvedKeyboardLayout,
} from '@/components/keyboard/useResolvedKeyboardLayout';
import { useDeviceInfoStore } from '@/store/activeDevice';
import { useKeyboardDriverSyncStore } from '@/store/device';
import { ColorCalibration } from '../calibration/ColorCalibration';
import { hasColourCalibration } from '../calibration/models';
import type { LightSelecting } from '../useLightSelection';
import { FlashLightPanel } from './FlashLightPanel';
import { KeyboardGrid } from './KeyboardGrid';
import { KeySelectionControls } from './KeySelectionControls';

interface LightEffectKeyboardProps {
  tabValue: string;
  selecting: LightSelecting;
}

const PRODUCT_WITH_STROBE = 12819;

/** The connected keyboard in its own light, with all that is done on it. */
export function LightEffectKeyboard({ tabValue, selecting }: LightEffectKeyboardProps) {
  const { t } = useTranslation();
  const { keyboard } = useResolvedDeviceKeyboardLayout();
  // `keyboard` can still be undefined here. The hook is called all the same, because React needs
  // the same hooks in the same order on every render.
  const rows = useResolvedKeyboardLayout(keyboard?.layout);
  const synced = useKeyboardDriverSyncStore((state) => state.isShown);
  const info = useDeviceInfoStore((state) => state.deviceInfoData);
  const [reference, showReference] = useState<string>();
  const isBackLight = tabValue === '0';
  const rail = (
    <>
      <KeySelectionControls rows={rows} selecting={selecting} isBackLight={isBackLight} />
      {hasColourCalibration(info) && <ColorCalibration onShow={showReference} />}
    </>
  );
  // The product id alone isn't enough: until the store says `isShown` and there are rows, `under`
  // gets `false` instead of the panel.
  const hasStrobe = synced && rows.length > 0 && info._productId === PRODUCT_WITH_STROBE;
  return (
    <DeviceStage
      layout={keyboard}
      noLayout={t('keyboardDriver.lightEffect.keyboardActions.noLayout')}
      light="full"
      rail={rail}
      under={hasStrobe && <FlashLightPanel isBackLight={isBackLight} selecting={selecting} />}
    >
      {keyboard && (
        <KeyboardGrid {...keyboard} rows={rows} tabValue={tabValue} selecting={selecting} reference={reference} />
      )}
    </DeviceStage>
  );
}
