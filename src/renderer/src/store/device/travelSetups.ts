import { edit, type Turn, UnreadableError } from '@/store/edits';
import {
  applyPreset,
  buildDefaultKeyTravelTemplate,
  holdsSetting,
  performanceModes,
  readSetting,
  snapTravel,
  withSwitchTypesOf,
} from '@shared/keyboard';
import { writeSettings } from './keyboardSettings';
import { writeTravelArea } from './keyTravel';

/** What changes the travel of all keys, and a setting that belongs to it: both or none. */
const changeSetup = (job: (kb: Turn) => Promise<void>, replaces?: string) =>
  edit(['currentFunctionalAreaData', 'keyTravelArea'], async (kb) => {
    try {
      await job(kb);
    } catch (error) {
      kb.undo();
      throw error;
    }
  }, replaces);

/** What is unreadable can't be written over, and half of the keys would be worse than none. */
function requireWholeTravel(kb: Turn) {
  const { keyTraveSize } = kb.info;
  if (!keyTraveSize || kb.bytes('keyTravelArea').length !== keyTraveSize) {
    throw new UnreadableError('The travel of all keys is not known');
  }
}

function factoryTravel(kb: Turn): number[] {
  requireWholeTravel(kb);
  const template = buildDefaultKeyTravelTemplate(kb.info);
  if (template.length !== kb.info.keyTraveSize) throw new Error('The factory travel of this keyboard is not known');
  return template;
}

/** Some keyboards tell only zeros as their factory settings, or nothing. */
async function factoryPrecision(kb: Turn): Promise<number> {
  const factory = await kb.latest('defaultFunctionalAreaData').catch(() => []);
  const isTold = holdsSetting(factory, 'performanceMode') && factory.some(Boolean);
  return isTold ? readSetting(factory, 'performanceMode') : 1;
}

/** Gives every key its factory travel. The switch types stay: they say what is built in. */
export const restoreTravel = (): Promise<void> => changeSetup(async (kb) => {
  const template = factoryTravel(kb);
  if (holdsSetting(kb.bytes('currentFunctionalAreaData'), 'performanceMode')) {
    await writeSettings(kb, { performanceMode: await factoryPrecision(kb) });
  }
  await writeTravelArea(kb, (area) => withSwitchTypesOf(template, area, kb.info.keyTravelStep));
});

/** Gives every key its factory switch. All else stays. */
export const restoreSwitchTypes = (): Promise<void> =>
  edit(
    ['keyTravelArea'],
    (kb) => writeTravelArea(kb, (area) => withSwitchTypesOf(area, factoryTravel(kb), kb.info.keyTravelStep)),
    'switchTypes',
  );

/** Sets the precision of rapid trigger, and moves every key's values to its grid. */
export const changePrecision = (performanceMode: number, modes: readonly { step: number }[]): Promise<void> =>
  changeSetup(async (kb) => {
    requireWholeTravel(kb);
    const mode = performanceModes(modes, kb.info.keyStepMarker).find(({ value }) => value === performanceMode);
    await writeSettings(kb, { performanceMode });
    await writeTravelArea(kb, (area) => (mode ? snapTravel(area, mode.step, kb.info) : area));
  }, 'precision');

/** Gives every key the travel of a `CurrentPresetType`. `keys` are those of the board. */
export const changeToPreset = (
  travelPreset: number,
  keys: Parameters<typeof applyPreset>[1]['keys'],
): Promise<void> => changeSetup(async (kb) => {
  const { info } = kb;
  const defaultKeyTravels = factoryTravel(kb);
  await writeTravelArea(
    kb,
    (keyTravels) =>
      applyPreset(travelPreset, { ...info, productId: info._productId, keys, defaultKeyTravels, keyTravels }).travels,
  );
  await writeSettings(kb, { travelPreset });
});
