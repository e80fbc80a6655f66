import { changeSettings, commitLightSelection, paintLights } from '@/store/device';
import { tell } from '@/store/edits';
import type { KeyboardSettings, LightSelection, SettingName } from '@shared/keyboard';

/** Tells the user when a change of the keyboard's light failed. Never rejects; true when it was done. */
export const save = (change: Promise<unknown>) =>
  tell(change, { log: '[Light] 保存失败:', failure: 'toast.saveFailed' });

export const saveSetting = <Name extends SettingName>(name: Name, value: KeyboardSettings[Name]) =>
  save(changeSettings({ [name]: value }));

export const savePainting = (lights: LightSelection, colour: string) => save(paintLights(lights, colour));
export const saveSelection = (lights: LightSelection) => save(commitLightSelection(lights));
