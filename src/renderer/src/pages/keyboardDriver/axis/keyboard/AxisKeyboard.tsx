/*
 * Puts the connected keyboard on its stage, with the action rail at its side and the travel test
 * switch beneath it. The measuring mode steers what is seen: a calibration turns the stage's light
 * off and adds the count of calibrated keys. The mode and the layout come from the two axis
 * contexts.
 */
import { useTranslation } from 'react-i18next';
import { DeviceStage } from '@/components/keyboard';
import { onItsWay, Progress, Switch } from '@/components/ui';
import { useDeviceInfoStore } from '@/store/activeDevice';
import { useAxisCalibration } from '../measuring/AxisCalibrationProvider';
import { useAxisUi } from '../switches/AxisUiProvider';
import { AxisActionRail } from './AxisActionRail';
import './axisKeyboard.css';
import { KeyboardGrid } from './KeyboardGrid';

/**
 * Ties the label to the switch, so that a click on the text works it too. It must stay unique in
 * the document.
 */
const TRAVEL_TEST = 'axis-travel-test';

/** Shows the mode, not the click: it may take a question and the keyboard's answer until the test runs. */
function AxisTravelTestToggle() {
  const { t } = useTranslation();
  const { mode, isChanging, setTravelTestEnabled } = useAxisCalibration();
  const { selection } = useAxisUi();
  // Turning the test off clears the selection just as turning it on does.
  const change = (isOn: boolean) => {
    selection.clearSelection();
    setTravelTestEnabled(isOn);
  };
  // The switch is disabled during a calibration, as the calibration button is during the test.
  // From one mode to the other the user goes by way of idle.
  return (
    <div className="toggle" role="group" aria-label={t('keyboardDriver.axis.travelTest.ariaLabel')}>
      <Switch
        id={TRAVEL_TEST}
        checked={mode === 'travelTest'}
        disabled={mode === 'calibration'}
        onCheckedChange={change}
        {...(isChanging && onItsWay)}
      />
      <label htmlFor={TRAVEL_TEST}>{t('keyboardDriver.axis.travelTest.label')}</label>
    </div>
  );
}

/** How many keys are calibrated. */
function CalibrationCount() {
  const { t } = useTranslation();
  const { calibrated } = useAxisCalibration();
  const { keySize } = useDeviceInfoStore((state) => state.deviceInfoData);
  // A key count of 0, or none yet, shows nothing; this also keeps the division below from dividing
  // by zero.
  if (!keySize) return null;
  // With 42 of 84 keys the bar is at 100 * 42 / 84 = 50 percent. It stops at 100 even if more
  // slots are marked than keySize tells, while the text shows the plain numbers.
  return (
    <div className="count">
      <Progress
        percent={Math.min(100, (100 * calibrated.size) / keySize)}
        name={t('keyboardDriver.axis.keyStatus.calibrated')}
      />
      <span role="status">
        <b>{calibrated.size}</b> / {keySize}
      </span>
    </div>
  );
}

/** The connected keyboard with its switches and what they feel. */
export function AxisKeyboard() {
  const { t } = useTranslation();
  const { keyboard } = useAxisUi();
  const { mode } = useAxisCalibration();
  const under = (
    <div className="axis-under">
      <AxisTravelTestToggle />
      {mode === 'calibration' && <CalibrationCount />}
    </div>
  );
  // Without a layout there is no grid, and the stage has the noLayout text to show.
  return (
    <DeviceStage
      layout={keyboard}
      noLayout={t('keyboardDriver.lightEffect.keyboardActions.noLayout')}
      light={mode === 'calibration' ? 'off' : 'quiet'}
      under={under}
      rail={<AxisActionRail />}
      keepRail
      railLabel={t('keyboardDriver.axis.actions.railAriaLabel')}
    >
      {keyboard && <KeyboardGrid keyboard={keyboard} />}
    </DeviceStage>
  );
}
