/** The colours that the keyboard shows one after another; `color` is how the screen shows them. */
export const CALIBRATION_COLORS = [
  { nameKey: 'white', color: '#FFFFFF', rgb: [255, 255, 255] },
  { nameKey: 'yellow', color: '#FFF000', rgb: [255, 255, 0] },
  { nameKey: 'cyan', color: '#00FFFF', rgb: [0, 255, 255] },
  { nameKey: 'purple', color: '#ff00ff', rgb: [255, 0, 255] },
] as const;

/** What can be too strong, in the order of the channels. */
export const COLOR_CHOOSE_DATA = [
  { biasKey: 'red', color: '#EF4444' },
  { biasKey: 'green', color: '#22C55E' },
  { biasKey: 'blue', color: '#3B82F6' },
] as const;

const LAST_STEP = CALIBRATION_COLORS.length - 1;
/** Each channel is lit in three of the four colours. */
const LIT_STEPS = 3;

type Channels = readonly [red: number, green: number, blue: number];
/** With 1 the keyboard shows the colour; with 0 it ends that and takes the rest as its correction. */
export type CalibrationBuffer = readonly [shows: 0 | 1, ...Channels];

/** One way through the colours. */
export interface CalibrationRun {
  step: number;
  /** The colour as the user has corrected it so far. */
  values: Channels;
  /** Which channels are being corrected. */
  chosen: readonly [boolean, boolean, boolean];
  totals: Channels;
}

const perChannel = (channels: Channels, change: (value: number, channel: number) => number): Channels => [
  change(channels[0], 0),
  change(channels[1], 1),
  change(channels[2], 2),
];

const atStep = (step: number, totals: Channels): CalibrationRun => ({
  step,
  values: CALIBRATION_COLORS[step].rgb,
  chosen: [false, false, false],
  totals,
});

export const startRun = () => atStep(0, [0, 0, 0]);

export const isLastStep = ({ step }: CalibrationRun) => step === LAST_STEP;
export const isLit = ({ step }: CalibrationRun, channel: number) => CALIBRATION_COLORS[step].rgb[channel] > 0;

/** The colour as it was before the user corrected it. */
export const withoutCorrections = ({ step, totals }: CalibrationRun) => atStep(step, totals);

export const withChoice = (run: CalibrationRun, channel: number): CalibrationRun => {
  const [red, green, blue] = run.chosen.map((isChosen, at) => isChosen !== (at === channel));
  return { ...run, chosen: [red, green, blue] };
};

export const withValue = (run: CalibrationRun, channel: number, next: number): CalibrationRun => ({
  ...run,
  values: perChannel(run.values, (value, at) => (at === channel ? next : value)),
});

/** Adds what was found for this colour and goes on to the next one, if there is one. */
export function advance(run: CalibrationRun): CalibrationRun {
  const totals = perChannel(run.totals, (total, channel) => total + run.values[channel]);
  return isLastStep(run) ? { ...run, totals } : atStep(run.step + 1, totals);
}

export const shownColour = ({ values }: CalibrationRun): CalibrationBuffer => [1, ...values];
export const correction = ({ totals }: CalibrationRun): CalibrationBuffer => [
  0,
  ...perChannel(totals, (total) => Math.floor(total / LIT_STEPS)),
];
export const NO_CORRECTION: CalibrationBuffer = [0, 0, 0, 0];
