import { useDeviceInfoStore, withHighPriorityBatch } from '@/store/activeDevice';
import { type KeyboardConnection, UnreadableError } from '@/store/edits';
import {
  type Area,
  buildDefaultKeyTravelTemplate,
  type Bytes,
  holdsSetting,
  type ProfileArea,
  profileAreas,
  readSetting,
  withSettings,
  withSettingsOf,
} from '@shared/keyboard';
import type { ProfileData, ProfilePatch } from './types';

/** The parts of a profile, each named by the area that it is a copy of, in the order in which they are applied. */
export const areasOf = ({ keymap, functionalArea, ...parts }: ProfileData) =>
  ({
    currentKeyRect: keymap.currentKeyRect,
    macCurrentKeyRect: keymap.macCurrentKeyRect,
    currentFnKeyRect: keymap.currentFnKeyRect,
    macCurrentFnKeyRect: keymap.macCurrentFnKeyRect,
    currentFunctionalAreaData: functionalArea,
    keyTravelArea: parts.keyTravelArea,
    advancedKeyMatrix: parts.advancedKeyMatrix,
    customLightData: parts.customLightData,
  }) satisfies Record<ProfileArea, number[] | undefined>;

/** What the keyboard would not tell when the profile was made is no part of it. */
export const partsOf = (data: ProfileData) =>
  (Object.entries(areasOf(data)) as [ProfileArea, number[] | undefined][])
    .filter((part): part is [ProfileArea, number[]] => !!part[1]?.length);

/**
 * What a profile gives to a keyboard: it switches on nothing that has to be confirmed each time, or restarts that. How the
 * lights were calibrated is the keyboard's own.
 */
export function given(area: ProfileArea, part: Bytes, held: Bytes): Bytes {
  if (area !== 'currentFunctionalAreaData' || !holdsSetting(part, 'windowsDynamicLighting')) return part;
  const settings = withSettingsOf(part, held, ['windowsDynamicLighting', 'colourCalibration']);
  return readSetting(part, 'strobe') ? withSettings(settings, { strobe: false, strobeAutoRestore: false }) : settings;
}

/** Keys of the Windows layer point into the memory of advanced keys. */
export const inseparable = ['currentKeyRect', 'advancedKeyMatrix'] as const satisfies readonly ProfileArea[];

/** The same the other way round. */
export const profileOf = (part: (area: ProfileArea) => number[]): ProfileData => ({
  keymap: {
    currentKeyRect: part('currentKeyRect'),
    macCurrentKeyRect: part('macCurrentKeyRect'),
    currentFnKeyRect: part('currentFnKeyRect'),
    macCurrentFnKeyRect: part('macCurrentFnKeyRect'),
  },
  functionalArea: part('currentFunctionalAreaData'),
  keyTravelArea: part('keyTravelArea'),
  advancedKeyMatrix: part('advancedKeyMatrix'),
  customLightData: part('customLightData'),
});

export const patched = (data: ProfileData, patch: ProfilePatch): ProfileData => ({
  ...data,
  ...profileOf((area) => patch[area] ?? areasOf(data)[area]),
});

/** Nothing where the keyboard won't tell: zeros in its place would wipe it when the profile is applied. */
function nothingWhenUnreadable(error: unknown): number[] {
  if (error instanceof UnreadableError) return [];
  throw error;
}

/** What the keyboard holds, read where it is not known. Nothing of a change that failed gets into it. */
export const readForProfile = (keyboard: KeyboardConnection) =>
  withHighPriorityBatch(keyboard.id, async () => {
    const parts = new Map<ProfileArea, number[]>();
    // Copies may be forgotten again meanwhile: a keyboard tells late that it was reset.
    for (const area of profileAreas) parts.set(area, await keyboard.prepared(area).catch(nothingWhenUnreadable));
    return profileOf((area) => parts.get(area)!);
  });

/** The keyboard's settings as they left the factory. */
export const buildDefaultProfileData = (keyboard: KeyboardConnection) =>
  withHighPriorityBatch(keyboard.id, async (): Promise<ProfileData> => {
    const read = (area: Area) => keyboard.prepared(area).catch(nothingWhenUnreadable);
    const info = useDeviceInfoStore.getState().deviceInfoData;
    const factory = await read('defaultFunctionalAreaData');
    // Some keyboards tell only zeros, which would put out their light.
    const settings = factory.some(Boolean) ? factory : await read('currentFunctionalAreaData');
    return {
      keymap: {
        currentKeyRect: await read('defaultKeyRect'),
        macCurrentKeyRect: await read('macDefaultKeyRect'),
        currentFnKeyRect: await read('defaultFnKeyRect'),
        macCurrentFnKeyRect: await read('macFnDefaultKeyRect'),
      },
      // The factory's tables have no keys swapped.
      functionalArea: holdsSetting(settings, 'wasdSwap') ? withSettings(settings, { wasdSwap: false }) : settings,
      keyTravelArea: buildDefaultKeyTravelTemplate(info),
      advancedKeyMatrix: new Array<number>(info.advancedKeyStorageAreasSize).fill(0),
      customLightData: await read('defaultCustomLightEffect').catch((error) => {
        console.warn('[Profile] 读取默认自定义灯光失败，使用空数组兜底:', error);
        return [];
      }),
    };
  });
