import type { Area, WritableArea } from '@/apis/areas';
import { useDeviceInfoStore } from '@/store/activeDevice';
import { useFunctionalAreaStore, useKeyboardStore, useLightStore } from '@/store/device';
import { type Accepted, activeConnection } from '@/store/edits';
import { buildDefaultKeyTravelTemplate } from '@/lib/keyTravelTemplate';
import type { Keymap, ProfileData, ProfilePatch } from './types';

const layers = ['currentKeyRect', 'macCurrentKeyRect', 'currentFnKeyRect', 'macCurrentFnKeyRect'] as const;

/** The parts of a profile and the areas that they are copies of, in the order in which they are applied. */
export const profileAreas: readonly (readonly [WritableArea, (data: ProfileData) => number[]])[] = [
  ...layers.map((layer) => [layer, (data: ProfileData) => data.keymap[layer]] as const),
  ['currentFunctionalAreaData', (data) => data.functionalArea],
  ['keyTravelArea', (data) => data.keyTravelArea],
  ['advancedKeyMatrix', (data) => data.advancedKeyMatrix],
  ['customLightData', (data) => data.customLightData],
];

export function toPatch(accepted: Accepted): ProfilePatch {
  const keymap: Partial<Keymap> = {};
  for (const layer of layers) if (accepted[layer]) keymap[layer] = accepted[layer];
  const patch: ProfilePatch = {
    keymap,
    functionalArea: accepted.currentFunctionalAreaData,
    keyTravelArea: accepted.keyTravelArea,
    advancedKeyMatrix: accepted.advancedKeyMatrix,
    customLightData: accepted.customLightData,
  };
  return Object.fromEntries(Object.entries(patch).filter(([, part]) => part !== undefined));
}

/** What could not be read is not held: it would wipe the keyboard when the profile is applied. */
function heldBytes(area: Area): number[] {
  try {
    return activeConnection().bytes(area);
  } catch {
    return [];
  }
}

export function snapshotCurrentDeviceData(): ProfileData {
  return {
    keymap: {
      currentKeyRect: heldBytes('currentKeyRect'),
      macCurrentKeyRect: heldBytes('macCurrentKeyRect'),
      currentFnKeyRect: heldBytes('currentFnKeyRect'),
      macCurrentFnKeyRect: heldBytes('macCurrentFnKeyRect'),
    },
    functionalArea: heldBytes('currentFunctionalAreaData'),
    keyTravelArea: heldBytes('keyTravelArea'),
    advancedKeyMatrix: heldBytes('advancedKeyMatrix'),
    customLightData: heldBytes('customLightData'),
  };
}

/** The factory tables that only the remap page reads. */
async function readMissingDefaults() {
  const keyboard = useKeyboardStore.getState();
  if (!keyboard.defaultFnKeyRect.length) await keyboard.getDefaultFnKeyRect();
  if (!keyboard.macDefaultKeyRect.length) await keyboard.getMacDefaultKeyRect();
  if (!keyboard.macFnDefaultKeyRect.length) await keyboard.getMacFnDefaultKeyRect();
}

async function readDefaultLight() {
  try {
    await useLightStore.getState().getDefaultCustomLightEffect();
  } catch (error) {
    console.warn('[Profile] 读取默认自定义灯光失败，使用空数组兜底:', error);
  }
}

/** The keyboard as it left the factory. */
export async function buildDefaultProfileData(): Promise<ProfileData> {
  await readMissingDefaults().catch((error) => console.warn('[Profile] 读取默认键位失败:', error));
  await readDefaultLight();
  if (!useFunctionalAreaStore.getState().defaultFunctionalAreaData.length) {
    await useFunctionalAreaStore.getState().getDefaultFunctionalAreaData();
  }
  const info = useDeviceInfoStore.getState().deviceInfoData;
  return {
    keymap: {
      currentKeyRect: heldBytes('defaultKeyRect'),
      macCurrentKeyRect: heldBytes('macDefaultKeyRect'),
      currentFnKeyRect: heldBytes('defaultFnKeyRect'),
      macCurrentFnKeyRect: heldBytes('macFnDefaultKeyRect'),
    },
    functionalArea: heldBytes('defaultFunctionalAreaData'),
    keyTravelArea: buildDefaultKeyTravelTemplate(info),
    advancedKeyMatrix: new Array<number>(info.advancedKeyStorageAreasSize).fill(0),
    customLightData: heldBytes('defaultCustomLightEffect'),
  };
}
