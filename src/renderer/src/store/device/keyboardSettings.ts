import { edit, type Turn } from '@/store/edits';
import {
  holdsSetting,
  type KeyboardSettings,
  placeOfSetting,
  readSetting,
  type SettingName,
  withSettings,
  withSettingsOf,
} from '@shared/keyboard';
import { useFunctionalAreaStore } from './functionalArea';

const AREA = 'currentFunctionalAreaData';

/** A setting of the active keyboard, as the keyboard last told it. Redraws only when that one changes. */
export const useKeyboardSetting = <Name extends SettingName>(name: Name): KeyboardSettings[Name] =>
  useFunctionalAreaStore((state) => readSetting(state[AREA], name));

/** Whether the active keyboard has this setting; false until it was read. */
export const useHasKeyboardSetting = (name: SettingName): boolean =>
  useFunctionalAreaStore((state) => holdsSetting(state[AREA], name));

async function rewrite(kb: Turn, names: readonly string[], change: (area: number[]) => number[]) {
  await kb.write(AREA, change(kb.bytes(AREA)));
  kb.choose(AREA, names.map((name) => placeOfSetting(name as SettingName)));
  await kb.read(AREA);
}

/** For jobs that change more than settings. They need 'currentFunctionalAreaData'. */
export const writeSettings = (kb: Turn, settings: Partial<KeyboardSettings>) =>
  rewrite(kb, Object.keys(settings), (area) => withSettings(area, settings));

/** A change replaces a waiting one of the same settings. */
const sameSettings = (names: readonly string[]) => `settings:${names.toSorted()}`;

const change = (job: (kb: Turn) => Promise<void>, replaces: string) =>
  edit([AREA], job, replaces).catch((error) => {
    console.error('设置功能区信息失败:', error);
    throw error;
  });

/** Changes settings of the active keyboard, all or none. Rejects when it does not take them. */
export const changeSettings = (settings: Partial<KeyboardSettings>): Promise<void> =>
  change((kb) => writeSettings(kb, settings), sameSettings(Object.keys(settings)));

/** Gives settings the values that they had from the factory, as the screen last heard. */
export function restoreSettings(names: readonly SettingName[]): Promise<void> {
  const { defaultFunctionalAreaData: factory } = useFunctionalAreaStore.getState();
  return change((kb) => rewrite(kb, names, (area) => withSettingsOf(area, factory, names)), sameSettings(names));
}
