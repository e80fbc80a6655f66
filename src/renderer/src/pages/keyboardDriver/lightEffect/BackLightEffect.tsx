/*
 * Puts together the controls for the light under the keys: mode, parameters, colour and a question
 * when a chosen mode conflicts with something. The state comes from one useBackLightEffect call,
 * whose result is handed to the colour control and the dialog. Colour takes one of two ways: an
 * ordinary effect saves a single setting, while the custom effect paints the lights selected on
 * the board.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { EFFECT_COLOUR, useLightColour } from '@/components/keyboard/useBoardLight';
import { ConfirmDialog } from '@/components/ui';
import { useHasKeyboardSetting, useKeyboardSetting } from '@/store/device';
import { selectedIds } from './lightSelection';
import { EffectParamsPanel } from './panels/EffectParamsPanel';
import { LightColour, whyNoColour } from './panels/LightColour';
import { ModeSelector } from './panels/ModeSelector';
import { savePainting, saveSetting } from './saving';
import { type BackLight, useBackLightEffect } from './useBackLightEffect';
import type { LightSelecting } from './useLightSelection';

function ConflictDialog({ question: { about, dialog } }: BackLight) {
  const { t } = useTranslation();
  // With no open question there is no conflict name to build the text keys from, so nothing is
  // rendered.
  if (!about) return null;
  return (
    <ConfirmDialog
      {...dialog}
      title={t(`keyboardDriver.lightEffect.conflicts.${about.conflict}.title`)}
      about={t(`keyboardDriver.lightEffect.conflicts.${about.conflict}.description`)}
      cancel={t('keyboardDriver.lightEffect.strobe.cancel')}
      act={t('keyboardDriver.lightEffect.conflicts.confirmSwitch')}
    />
  );
}

/** The colour of the effect, or in the custom effect a brush for the selected lights. */
function BackLightColour({ light, selecting }: { light: BackLight; selecting: LightSelecting }) {
  const selection = selecting.now.selected;
  const { t } = useTranslation();
  const stored = useKeyboardSetting('colour');
  const isRead = useHasKeyboardSetting('colour');
  const isRainbow = useKeyboardSetting('isRainbow');
  // The colour last chosen for painting. It outlives a change of selection, so the next lights
  // selected are offered the same colour.
  const [brush, setBrush] = useState<string>();
  const selected = selectedIds(selection);
  const colourOf = useLightColour();
  if (!light.isCustom) {
    // An effect takes a colour only if its parameter list names light_RGB; rainbow also disables
    // the control, even where the effect has a colour.
    const hasColour = light.currentModeEffect.includes('light_RGB');
    return (
      <LightColour
        lights={[EFFECT_COLOUR]}
        stored={isRead ? stored : undefined}
        disabled={isRainbow || !hasColour}
        why={whyNoColour(t, hasColour, isRainbow)}
        save={(colour) => saveSetting('colour', colour)}
      />
    );
  }
  // The colour shown is the brush if one was chosen, else that of the first selected light, else
  // the stored setting once it has been read. With lights 5 and 8 selected and no brush yet, light
  // 5 decides.
  return (
    <LightColour
      lights={selected}
      stored={brush ?? colourOf(Number(selected[0])) ?? (isRead ? stored : undefined)}
      disabled={selected.length === 0}
      why={selected.length === 0 && t('keyboardDriver.lightEffect.params.colorNeedsKeys')}
      onChoose={(colour) => {
        setBrush(colour);
        selecting.finish();
      }}
      save={(colour) => savePainting(selection, colour)}
    />
  );
}

/** The light under the keys. */
export function BackLightEffect({ selecting }: { selecting: LightSelecting }) {
  // The hook is given deselect, so it can clear the selection of lights that the page owns.
  const light = useBackLightEffect(selecting.deselect);
  return (
    <>
      <ModeSelector
        effects={light.effects}
        value={light.storedValue}
        waiting={light.selectedValue}
        onModeClick={light.handleCurrentModeClick}
      />
      {light.hasParams && (
        <EffectParamsPanel
          disabled={light.isLightOff}
          currentModeEffect={light.displayModeEffect}
          settings={{ level: 'brightness', speed: 'speed', isRainbow: 'isRainbow' }}
          hasBackLight
        />
      )}
      <BackLightColour light={light} selecting={selecting} />
      <ConflictDialog {...light} />
    </>
  );
}
