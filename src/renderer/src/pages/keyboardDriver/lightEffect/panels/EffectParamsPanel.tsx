/*
 * Shows a row of controls for those parameters that the chosen effect names, in a fixed order that
 * doesn't depend on the order of the list. The small components each read one keyboard setting
 * from the store and write it back through `saveSetting`, so the panel keeps no values itself.
 * Which setting a slider or the colour mode works on comes from `settings`, which lets the same
 * panel serve several lights. Some rows also depend on the device or on `hasBackLight`.
 */
import { RotateCcw, RotateCw } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { Choices, OptionTile, Segment, Setting, Switch, useChoice } from '@/components/ui';
import type { LightParameter } from '@/data/deviceConfig';
import { useDeviceInfoStore } from '@/store/activeDevice';
import { useKeyboardSetting } from '@/store/device';
import { gradientList } from '../lightTables';
import { saveSetting } from '../saving';
import './effectPanels.css';
import { SliderRow } from './SliderRow';

/** Under which names the keyboard keeps what every light has. */
export interface LightSettings {
  level: 'brightness' | 'logoBrightness' | 'sideBrightness';
  speed: 'speed' | 'logoSpeed' | 'sideSpeed';
  isRainbow: 'isRainbow' | 'logoIsRainbow' | 'sideIsRainbow';
}

/**
 * The slider counts from 0, so five steps give it a maximum of 4.
 */
const SPEEDS_OF_BREATH = 5;
const PRODUCT_WITH_INTERACTION = 12819;
const DEVICE_WITH_FOUR_LAMPS = 4;

interface SliderSettingProps {
  name: LightSettings['level'] | LightSettings['speed'] | 'breathingSpeed';
  label: string;
  max: number;
}

/**
 * Reads its setting within a component of its own, so the panel can show or leave out the row
 * without changing the order of its own hooks. `saveSetting` doesn't reject; a failure is told to
 * the user there.
 */
const SliderSetting = ({ name, label, max }: SliderSettingProps) => (
  <SliderRow label={label} value={useKeyboardSetting(name)} max={max} onCommit={(value) => saveSetting(name, value)} />
);

const SwitchSetting = ({ name, label }: { name: 'fourLampSync' | 'lightInteraction'; label: string }) => (
  <Setting label={label}>
    <Switch checked={useKeyboardSetting(name)} onCheckedChange={(on) => saveSetting(name, on)} />
  </Setting>
);

/**
 * The setting is a boolean, and the options carry `false` and `true` themselves, so the chosen
 * value is saved without conversion.
 */
function ColourMode({ name }: { name: LightSettings['isRainbow'] }) {
  const { t } = useTranslation();
  const label = t('keyboardDriver.lightEffect.params.colorMode');
  const options = [
    { value: false, label: t('keyboardDriver.lightEffect.params.colorCustom') },
    { value: true, label: t('keyboardDriver.lightEffect.params.colorRainbow') },
  ];
  return (
    <div className="labelled-row">
      <span>{label}</span>
      <Segment
        name={label}
        options={options}
        value={useKeyboardSetting(name)}
        onValueChange={(isRainbow) => saveSetting(name, isRainbow)}
      />
    </div>
  );
}

/**
 * `value` is what gets saved as `direction`. The spoken label adds one, so 0 is read out as 1.
 */
const directions = [{ value: 0, icon: RotateCw }, { value: 1, icon: RotateCcw }];

function Direction() {
  const { t } = useTranslation();
  const label = t('keyboardDriver.lightEffect.params.direction');
  return (
    <div className="labelled-row">
      <span>{label}</span>
      <Choices
        name={label}
        value={useKeyboardSetting('direction')}
        className="directions"
        onValueChange={(direction) => saveSetting('direction', direction)}
      >
        {directions.map(({ value, icon: Icon }) => (
          <OptionTile key={value} value={value} aria-label={`${label} ${value + 1}`}>
            <Icon />
          </OptionTile>
        ))}
      </Choices>
    </div>
  );
}

function Gradient() {
  const { t } = useTranslation();
  const label = t('keyboardDriver.lightEffect.params.gradient');
  // `shown` comes from `useChoice` and not straight from the store, and a click goes through
  // `choose`, which is given the save. `mark` is spread on the shown swatch alone. The saved
  // number is the `id` in `gradientList`, so changing an id there changes what is written to the
  // keyboard.
  const { shown, mark, choose } = useChoice(useKeyboardSetting('gradient'), (id) => saveSetting('gradient', id));
  return (
    <div className="labelled-row">
      <span>{label}</span>
      <div className="quick-swatches">
        {gradientList.map(({ id, gradient }) => (
          <button
            key={id}
            type="button"
            aria-label={`${label} ${id + 1}`}
            aria-pressed={id === shown}
            {...(id === shown && mark)}
            style={{ background: gradient }}
            onClick={() => choose(id)}
          />
        ))}
      </div>
    </div>
  );
}

interface EffectParamsPanelProps {
  currentModeEffect: readonly LightParameter[];
  /**
   * Must belong to the same light as `currentModeEffect`, as the rows come from the one and the
   * values they edit from the other.
   */
  settings: LightSettings;
  /** Shows the values, which cannot be changed. */
  disabled: boolean;
  /** The parameters that only the back light has. */
  hasBackLight?: boolean;
}

/** What the chosen effect lets the user set. */
export function EffectParamsPanel({ currentModeEffect, settings, disabled, hasBackLight }: EffectParamsPanelProps) {
  const { t } = useTranslation();
  const info = useDeviceInfoStore((state) => state.deviceInfoData);
  // The hook has to stay left of `&&`: on the right it would be skipped whenever the length is 0,
  // and the order of hooks would change between renders.
  const breathes = useKeyboardSetting('breathing') && info.customLightDataLength > 0;
  const has = (parameter: LightParameter) => currentModeEffect.includes(parameter);
  // `hasBackLight` left out counts as no, so these rows stay hidden even if the effect names their
  // parameter.
  const hasOwn = (parameter: LightParameter) => hasBackLight === true && has(parameter);
  return (
    <section className="effect-params" inert={disabled}>
      <h2>{t('keyboardDriver.lightEffect.params.sectionTitle')}</h2>
      {has('light_level') && (
        <SliderSetting
          name={settings.level}
          max={info.lightRankMax}
          label={t('keyboardDriver.lightEffect.params.brightness')}
        />
      )}
      {has('light_speed') && (
        <SliderSetting
          name={settings.speed}
          max={info.speedRankMax}
          label={t('keyboardDriver.lightEffect.params.speed')}
        />
      )}
      {hasOwn('light_trend') && <Direction />}
      {hasOwn('light_custom_breath_speed') && breathes && (
        <SliderSetting
          name="breathingSpeed"
          max={SPEEDS_OF_BREATH - 1}
          label={t('keyboardDriver.lightEffect.params.breathSpeed')}
        />
      )}
      {has('light_RGB') && <ColourMode name={settings.isRainbow} />}
      {hasOwn('single_multi_light') && info.deviceType === DEVICE_WITH_FOUR_LAMPS && (
        <SwitchSetting name="fourLampSync" label={t('keyboardDriver.lightEffect.params.fourLightSync')} />
      )}
      {hasOwn('light_interaction') && info._productId === PRODUCT_WITH_INTERACTION && (
        <SwitchSetting name="lightInteraction" label={t('keyboardDriver.lightEffect.params.interaction')} />
      )}
      {hasOwn('changeColor') && <Gradient />}
    </section>
  );
}
