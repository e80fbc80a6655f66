/*
 * Lets the user switch tilting on, tune it and choose an action for each of four directions. The
 * switch decides whether the detailed settings are mounted at all. Each control there reads its
 * own setting and saves just that one, while the restore button resets the whole group after a
 * confirmation. Failures of saving and of restoring are both reported through `tell`, with
 * different toasts.
 */
import { Info, RotateCw } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { SettingCard } from '@/components/sections';
import {
  Button,
  ConfirmDialog,
  IconButton,
  Segment,
  Select,
  Setting,
  Slider,
  Switch,
  useChoice,
} from '@/components/ui';
import { useQuestion } from '@/hooks/useQuestion';
import { restoreSettings, useKeyboardSetting } from '@/store/device';
import { tell } from '@/store/edits';
import type { SettingName } from '@shared/keyboard';
import { notSaved, save } from './save';
import './gyroscope.css';

const texts = 'keyboardDriver.performance.gyro';
/**
 * Each number is both the value that is saved and the last part of its label's text key, so a new
 * option needs a translation under `triggerOptions`.
 */
const TRIGGER_OPTION_VALUES = [0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10];

/**
 * Pairs each setting with its text key under `triggerRows`, in the order of the rows. `as const`
 * keeps the literal names, from which `TiltAction` takes the type of its `setting`.
 */
const directions = [
  ['tiltLeft', 'left'],
  ['tiltRight', 'right'],
  ['tiltUp', 'up'],
  ['tiltDown', 'down'],
] as const satisfies [SettingName, string][];

/**
 * All that the restore button resets, the main switch included. A tilt setting added to this card
 * but not to this list would keep its value on restore; a new direction is taken along by the
 * spread.
 */
const tiltSettings: readonly SettingName[] = [
  'tilt',
  'tiltSensitivity',
  'tiltDelay',
  ...directions.map(([setting]) => setting),
];

/** What the keyboard does when it is tilted. */
export default function KeyGyroscopeModeCard() {
  const { t } = useTranslation();
  // What a tilt does comes and goes with the switch, not with the keyboard's answer.
  const { shown: isOn, choose, mark } = useChoice(useKeyboardSetting('tilt'), (tilt: boolean) => save({ tilt }));
  return (
    <SettingCard
      titleId="performance-gyro-title"
      title={t(`${texts}.title`)}
      action={<RestoreButton />}
      className="tilt-card"
    >
      <Setting id="performance-gyro-enable" label={t(`${texts}.enable.title`)} help={t(`${texts}.enable.description`)}>
        <Switch checked={isOn} onCheckedChange={choose} {...mark} />
      </Setting>
      {isOn && <TiltSettings />}
    </SettingCard>
  );
}

function RestoreButton() {
  const { t } = useTranslation();
  const [isRestoring, setRestoring] = useState(false);
  // The flag spans the whole request, so the button stays disabled and keeps its `is-turning`
  // class until `tell` has settled.
  const restore = async () => {
    setRestoring(true);
    // The later `failure` replaces the one from `notSaved`, so the toast speaks of restoring while
    // the log text stays the shared one.
    await tell(restoreSettings(tiltSettings), { ...notSaved, failure: 'toast.restoreFailed' });
    setRestoring(false);
  };
  // There is nothing to choose here, so the question carries no subject and `ask` is called
  // without an argument.
  const { ask, dialog } = useQuestion(() => void restore());
  return (
    <>
      <Button disabled={isRestoring} className={isRestoring ? 'is-turning' : ''} onClick={() => ask()}>
        <RotateCw />
        {t(`${texts}.restoreDefault`)}
      </Button>
      <ConfirmDialog
        {...dialog}
        title={t(`${texts}.restoreConfirm.title`)}
        about={t(`${texts}.restoreConfirm.description`)}
        cancel={t(`${texts}.restoreConfirm.cancel`)}
        act={t(`${texts}.restoreConfirm.confirm`)}
      />
    </>
  );
}

/**
 * The sensitivity is saved as the position in the list of modes: `normal` is 0 and `sensitive` is
 * 1, so reordering them would change what is stored. The slider saves on commit and not on each
 * step of a drag. Its 0 lies at the text for slow and its 4 at the text for fast.
 */
function TiltSettings() {
  const { t } = useTranslation();
  const delay = useKeyboardSetting('tiltDelay');
  return (
    <>
      <Setting
        label={
          <>
            {t(`${texts}.sensitivity.label`)}
            <IconButton
              look="ghost"
              size="sm"
              name={t(`${texts}.sensitivity.ariaLabel`)}
              tip={t(`${texts}.sensitivity.tooltip`)}
            >
              <Info />
            </IconButton>
          </>
        }
      >
        <Segment
          name={t(`${texts}.sensitivity.label`)}
          value={useKeyboardSetting('tiltSensitivity')}
          options={(['normal', 'sensitive'] as const).map((mode, value) => ({
            value,
            label: t(`${texts}.sensitivity.modes.${mode}`),
          }))}
          onValueChange={(tiltSensitivity) => save({ tiltSensitivity })}
        />
      </Setting>
      <Setting label={t(`${texts}.triggerTime.label`)}>
        <div className="delay">
          <span>{t(`${texts}.triggerTime.slow`)}</span>
          <Slider
            name={t(`${texts}.triggerTime.label`)}
            min={0}
            max={4}
            value={delay}
            onValueCommit={(tiltDelay) => save({ tiltDelay })}
          />
          <span>{t(`${texts}.triggerTime.fast`)}</span>
        </div>
      </Setting>
      {directions.map(([setting, direction]) => (
        <TiltAction key={setting} setting={setting} name={t(`${texts}.triggerRows.${direction}`)} />
      ))}
    </>
  );
}

/**
 * One row for one direction. The computed key turns the chosen action into a change of this
 * setting alone: action 3 for `tiltLeft` saves `{ tiltLeft: 3 }`.
 */
function TiltAction({ setting, name }: { setting: (typeof directions)[number][0]; name: string }) {
  const { t } = useTranslation();
  return (
    <Setting label={name}>
      <Select
        value={useKeyboardSetting(setting)}
        placeholder={t(`${texts}.triggerRows.placeholder`)}
        options={TRIGGER_OPTION_VALUES.map((value) => ({ value, label: t(`${texts}.triggerOptions.${value}`) }))}
        onValueChange={(action) => save({ [setting]: action })}
      />
    </Setting>
  );
}
