import { useDeviceInfoStore } from '@/store/activeDevice';
import { edit } from '@/store/edits';
import {
  type Bytes, customColour, type DeviceInfoData, type LightSelection, readSetting, withBreathingLights,
  withCustomColour,
} from '@shared/keyboard';
import { useLightStore } from './light';

/**
 * The colour that the user gave a light: by its number on a keyboard with many lights, else by its key's `index`.
 * Nothing where there is none.
 */
export function useCustomColour(light: number | undefined): string | undefined {
  const info = useDeviceInfoStore((state) => state.deviceInfoData);
  return useLightStore((state) => customColour(state.customLightData, info, light));
}

const change = (how: (light: Bytes, info: DeviceInfoData, settings: Bytes) => number[]): Promise<void> =>
  edit(['customLightData', 'currentFunctionalAreaData'], async (kb) => {
    await kb.write('customLightData', how(kb.bytes('customLightData'), kb.info, kb.bytes('currentFunctionalAreaData')));
    await kb.read('customLightData');
  });

/** Paints the chosen lights. In breathing mode they alone breathe afterwards. */
export const paintLights = (chosen: LightSelection, colour: string): Promise<void> =>
  change((light, info, settings) => withCustomColour(light, info, chosen, colour, readSetting(settings, 'breathing')));

/** In breathing mode exactly the chosen lights breathe; otherwise the keyboard is only written and read again. */
export const commitLightSelection = (chosen: LightSelection): Promise<void> =>
  change((light, info, settings) =>
    (readSetting(settings, 'breathingMarks') ? withBreathingLights(light, info, chosen) : [...light]));
