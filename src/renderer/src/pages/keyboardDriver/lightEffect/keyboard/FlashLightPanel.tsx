/*
 * Offers the switches for strobe, its timed restore and the breathing of single lights. The two
 * risky turns go through a question first, and the confirmed answer runs the matching entry of
 * `questions`. Breathing works on the selection shared with the keyboard as well as on the saved
 * setting.
 */
import { useId } from 'react';
import { useTranslation } from 'react-i18next';
import { ConfirmDialog, Setting, Switch } from '@/components/ui';
import { useQuestion } from '@/hooks/useQuestion';
import { useDeviceInfoStore } from '@/store/activeDevice';
import { changeSettings, useKeyboardSetting, useLightStore } from '@/store/device';
import { breathingLights, LightEffect } from '@shared/keyboard';
import { InfoMark } from '../InfoMark';
import { selectedIds, selectionOf } from '../lightSelection';
import { save, saveSelection, saveSetting } from '../saving';
import type { LightSelecting } from '../useLightSelection';
import './flashLight.css';

/**
 * Both settings go in one change: strobe starts with its restore on, and ending it clears the
 * restore too.
 */
const saveStrobe = (on: boolean) => save(changeSettings({ strobe: on, strobeAutoRestore: on }));

/** What the dialog asks, and what happens then. */
const questions = {
  // The keys also form the names of the dialog's texts, such as dialogEnableTitle, so renaming one
  // means renaming its translations.
  Enable: () => saveStrobe(true),
  Disable: () => saveSetting('strobeAutoRestore', false),
};

/** The lights that were chosen to breathe before. */
function marked(): string[] {
  // Reads the stores at the moment of the call, without subscribing. The light numbers become
  // texts because a selection is keyed by text.
  const info = useDeviceInfoStore.getState().deviceInfoData;
  return breathingLights(useLightStore.getState().customLightData, info).map(String);
}

function BreathSwitch({ selecting }: { selecting: LightSelecting }) {
  const { t } = useTranslation();
  const id = useId();
  // Turning on joins the selected lights to those already marked: 4 and 7 marked with 7 and 9
  // selected gives 4, 7 and 9. Turning off joins nothing and ends with null instead of a set.
  const turn = (on: boolean) => {
    const { now, deselect, finish, letBreathe, keepDuring } = selecting;
    const joining = on ? selectedIds(now.selected) : [];
    const breathing = selectionOf([...marked(), ...joining]);
    const change = saveSetting('breathing', on);
    // What joins still gets the next colour, not all that breathes: that may be a whole picture.
    (joining.length > 0 ? finish : deselect)();
    // `keepDuring` gets the save of the setting and, if lights joined, that of the new set. The
    // set is saved only then, since otherwise it equals what was already marked.
    letBreathe(on ? breathing : null);
    keepDuring(change);
    if (joining.length > 0) keepDuring(saveSelection(breathing));
    return change;
  };
  return (
    <div className="breath">
      <label htmlFor={id}>{t('keyboardDriver.lightEffect.strobe.breathMode')}</label>
      <InfoMark text={t('keyboardDriver.lightEffect.strobe.breathTooltip')} />
      <Switch id={id} checked={useKeyboardSetting('breathingMarks')} onCheckedChange={turn} />
    </div>
  );
}

interface FlashLightPanelProps {
  isBackLight: boolean;
  selecting: LightSelecting;
}

/** Strobe and breathing, which one model has. */
export function FlashLightPanel({ isBackLight, selecting }: FlashLightPanelProps) {
  const { t } = useTranslation();
  // `about` names the open question and picks its texts; while it is empty no dialog is drawn.
  const { ask, about, dialog } = useQuestion<keyof typeof questions>((question) => questions[question]());
  const strobes = useKeyboardSetting('strobe');
  const restores = useKeyboardSetting('strobeAutoRestore');
  const isCustom = useKeyboardSetting('effect') === LightEffect.CUSTOM;
  const isLocked = useKeyboardSetting('windowsDynamicLighting');
  // Breathing is marked light by light, so the switch needs a keyboard with custom light data, the
  // custom effect and the back light, and no lock by Windows dynamic lighting.
  const canBreathe = useDeviceInfoStore((state) => state.deviceInfoData.customLightDataLength > 0);
  return (
    <div className="flash-light">
      <Setting label={t('keyboardDriver.lightEffect.strobe.flashMode')}>
        <Switch checked={strobes} onCheckedChange={(on) => (on ? ask('Enable') : saveStrobe(false))} />
      </Setting>
      {strobes && (
        <Setting label={t('keyboardDriver.lightEffect.strobe.timedRestore')}>
          <Switch
            checked={restores}
            onCheckedChange={(on) => (on ? saveSetting('strobeAutoRestore', true) : ask('Disable'))}
          />
        </Setting>
      )}
      {canBreathe && isCustom && isBackLight && !isLocked && <BreathSwitch selecting={selecting} />}
      {about && (
        <ConfirmDialog
          {...dialog}
          title={t(`keyboardDriver.lightEffect.strobe.dialog${about}Title`)}
          about={t(`keyboardDriver.lightEffect.strobe.dialog${about}Description`)}
          cancel={t('keyboardDriver.lightEffect.strobe.cancel')}
          act={t('keyboardDriver.lightEffect.strobe.confirm')}
        />
      )}
    </div>
  );
}
