/*
 * Draws a labelled switch that reads one yes-or-no setting and saves it on each change, with its
 * texts found under a common prefix.
 */
import { useTranslation } from 'react-i18next';
import { Setting, Switch } from '@/components/ui';
import type { TextKey } from '@/locales';
import { useKeyboardSetting } from '@/store/device';
import type { KeyboardSettings, SettingName } from '@shared/keyboard';
import { save } from './save';

/**
 * Maps each setting to its own name if it is boolean and to `never` otherwise; the lookup at the
 * end leaves the union of boolean names.
 */
type Flag = { [Name in SettingName]: KeyboardSettings[Name] extends boolean ? Name : never }[SettingName];
/**
 * Strips `.description` from each text key that ends in it. The title is not checked by this, so a
 * group needs both.
 */
type TextGroup = TextKey extends infer Key ? Key extends `${infer Group}.description` ? Group : never : never;

interface PerformanceSettingRowProps {
  id: string;
  /** Where its title and description stand. */
  texts: TextGroup & `keyboardDriver.performance.${string}`;
  setting: Flag;
}

/** A switch for one setting of the keyboard. */
export function PerformanceSettingRow({ id, texts, setting }: PerformanceSettingRowProps) {
  const { t } = useTranslation();
  return (
    <Setting id={id} label={t(`${texts}.title` as TextKey)} help={t(`${texts}.description` as TextKey)}>
      <Switch checked={useKeyboardSetting(setting)} onCheckedChange={(on) => save({ [setting]: on })} />
    </Setting>
  );
}
