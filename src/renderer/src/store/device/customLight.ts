import { edit, UnreadableError } from '@/store/edits';
import {
  areas,
  type Bytes,
  colourStarts,
  customColour,
  type DeviceInfoData,
  type LightSelection,
  placeOfSetting,
  readSetting,
  withBreathingLights,
  withCustomColour,
} from '@shared/keyboard';

/** Whether one of these lights has a colour that the keyboard would not tell: it can't be painted over. */
function isUnread(light: Bytes, info: DeviceInfoData, chosen: LightSelection): boolean {
  const missing = areas.customLightData.size(info) - light.length;
  if (missing <= 0) return false;
  const whole = [...light, ...new Array<number>(missing).fill(0)];
  const isKnown = (buffer: Bytes, id: string) => customColour(buffer, info, Number(id)) !== undefined;
  return Object.keys(chosen).some((id) => chosen[id] && isKnown(whole, id) && !isKnown(light, id));
}

/** Gives nothing where there is nothing to change. */
type Change = (light: Bytes, info: DeviceInfoData, settings: Bytes) => number[] | undefined;

const change = (chosen: LightSelection, how: Change, replaces: string, painted: LightSelection = {}): Promise<void> =>
  edit(
    ['customLightData', 'currentFunctionalAreaData'],
    async (kb) => {
      const light = kb.bytes('customLightData');
      if (isUnread(light, kb.info, chosen)) throw new UnreadableError('The colour of a light could not be read');
      const next = how(light, kb.info, kb.bytes('currentFunctionalAreaData'));
      if (next) {
        await kb.write('customLightData', next);
        kb.choose('customLightData', colourStarts(next, kb.info, painted));
        // He paints what this effect shows.
        kb.choose('currentFunctionalAreaData', [placeOfSetting('effect')]);
      }
      await kb.read('customLightData');
    },
    replaces,
  );

/** Paints the chosen lights. In breathing mode all that breathes goes on. */
export const paintLights = (chosen: LightSelection, colour: string): Promise<void> =>
  change(
    chosen,
    (light, info, settings) => withCustomColour(light, info, chosen, colour, readSetting(settings, 'breathing')),
    `paint:${JSON.stringify(chosen)}`,
    chosen,
  );

/**
 * In breathing mode exactly the chosen lights breathe. Otherwise, and while Windows has the light, where nobody sees what
 * breathes, the keyboard is only read again.
 */
export const commitLightSelection = (chosen: LightSelection): Promise<void> =>
  change(
    chosen,
    (light, info, settings) =>
      readSetting(settings, 'breathingMarks') && !readSetting(settings, 'windowsDynamicLighting')
        ? withBreathingLights(light, info, chosen)
        : undefined,
    'lightSelection',
  );
