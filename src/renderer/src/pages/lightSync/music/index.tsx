/*
 * Draws the resolved keyboard layout in the light of the music, with the music controls beside it.
 * The page resolves the layout and tells the stage whether the device is still being read. The
 * board is mounted only when there is a layout, so its hooks can count on one.
 */
import { useTranslation } from 'react-i18next';
import {
  Board,
  type PlacedKey,
  capLegend,
  type CapLook,
  DevicePage,
  getKeyLabel,
  KeyboardStage,
} from '@/components/keyboard';
import { useBoardLight } from '@/components/keyboard/useBoardLight';
import {
  useResolvedDeviceKeyboardLayout,
  useResolvedKeyboardLayout,
} from '@/components/keyboard/useResolvedKeyboardLayout';
import { MusicEffect, useMusicLight, useWhatIsMissing } from '@/components/music';
import type { KeyboardLayoutConfig } from '@/data/deviceConfig';
import { useIsKeyboardUntold } from '@/hooks/useActiveKeyboard';
import { useActiveDeviceStore } from '@/store/activeDevice';

/**
 * A key without a code is named by its label, so that each cap has a name to go by.
 */
const look = ({ item }: PlacedKey): CapLook => ({
  name: item.code ?? getKeyLabel(item),
  passive: true,
  face: capLegend(item),
});

function MusicBoard({ layout, width, height }: KeyboardLayoutConfig) {
  const { t } = useTranslation();
  const rows = useResolvedKeyboardLayout(layout);
  const own = useBoardLight(rows);
  // Both hooks run on every render, as hooks must; only the choice between their results depends
  // on whether music gives a light.
  const light = useMusicLight(rows) ?? own;
  return (
    <Board
      layout={rows}
      width={width}
      height={height}
      look={look}
      light={light}
      label={t('keyboard.layers.ariaKeyboardPreview')}
    />
  );
}

/** The music mode beside the light that it makes. */
export default function MusicPage() {
  const { t } = useTranslation();
  const { keyboard } = useResolvedDeviceKeyboardLayout();
  const isConnected = useActiveDeviceStore((state) => state.connectedDeviceId !== null);
  // The hook stands on the left because `&&` would skip it whenever no device is connected, and
  // the order of hooks would change between renders.
  const isBeingRead = useIsKeyboardUntold() && isConnected;
  useWhatIsMissing();
  const texts = {
    noLayout: t('keyboard.layers.noLayout'),
    loading: t('keyboard.layoutLoading'),
    syncing: t('keyboard.syncingDevice'),
  };
  return (
    <DevicePage
      label={t('nav.musicReactive')}
      stage={
        <KeyboardStage layout={keyboard} synced={!isBeingRead} texts={texts} light="full">
          {keyboard && <MusicBoard {...keyboard} />}
        </KeyboardStage>
      }
    >
      <MusicEffect />
    </DevicePage>
  );
}
