/*
 * Places the key grid inside the device stage, along with whatever is passed for above, under and
 * the action rail. The layout comes from the shared key travel data, and the grid is mounted only
 * once there is one, so the grid can rely on having a keyboard. Until then the stage has its
 * no-layout text.
 */
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { DeviceStage } from '@/components/keyboard';
import { useKeyTravelData } from '../state/KeyTravelData';
import { KeyTravelKeyboardGrid, type TravelPreview } from './KeyTravelKeyboardGrid';

interface KeyTravelKeyboardProps {
  showQuickTravelData: boolean;
  preview?: TravelPreview;
  above?: ReactNode;
  under?: ReactNode;
  actionRail?: ReactNode;
}

/** The connected keyboard with the travel of its keys. */
export function KeyTravelKeyboard({ showQuickTravelData, preview, above, under, actionRail }: KeyTravelKeyboardProps) {
  const { t } = useTranslation();
  const { keyboard } = useKeyTravelData();
  return (
    <DeviceStage
      layout={keyboard}
      noLayout={t('keyboardDriver.lightEffect.keyboardActions.noLayout')}
      above={above}
      under={under}
      rail={actionRail}
      keepRail
      railLabel={t('keyboardDriver.keyTravel.actions.railAriaLabel')}
    >
      {keyboard && (
        <KeyTravelKeyboardGrid keyboard={keyboard} showQuickTravelData={showQuickTravelData} preview={preview} />
      )}
    </DeviceStage>
  );
}
