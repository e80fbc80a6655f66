import { app } from 'electron';

const switches = [
  'disable-renderer-backgrounding',
  'disable-background-timer-throttling',
  'disable-backgrounding-occluded-windows',
  'disable-low-res-tiling',
  'enable-aggressive-domstorage-flushing',
];
const disabledFeatures = [
  'CalculateNativeWinOcclusion',
  'IntensiveWakeUpThrottling',
  'BackgroundVideoTrackOptimization',
];

/** Light timers, workers and captures keep their full rate while the window is hidden, minimised or covered. */
export function applySwitches(): void {
  for (const name of switches) app.commandLine.appendSwitch(name);
  app.commandLine.appendSwitch('disable-features', disabledFeatures.join());
  // Without it a captured screen has no sound on Linux.
  if (process.platform === 'linux') app.commandLine.appendSwitch('enable-features', 'PulseaudioLoopbackForScreenShare');
}
