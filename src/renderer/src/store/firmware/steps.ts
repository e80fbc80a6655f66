/*
 * Describes how each step of an upgrade looks and reads. One constant table gives a step its
 * percentage, phase, icon and text name; the step type is taken from the table's keys, so the
 * runners can only name steps that exist here. The title and description are looked up through the
 * text name, not the step name.
 */
import { type TextKey, translate } from '@/locales';

type TextName = 'validating' | 'toBootLoader' | 'upgrading' | 'selectBootloader' | 'pollingReady' | 'fetchingFirmware'
  | 'confirmingFirmware' | 'startingTransfer' | 'writingData' | 'finalizing' | 'completed';

export interface Step {
  /** In percent. It moves only from step to step. */
  progress: number;
  /** Place in the list of phases. */
  phase: number;
  /**
   * Not the step's own name: preparing and waitingStabilize both show the text upgrading, so only
   * the percentage tells them apart, 10 and 20.
   */
  text: TextName;
  icon: 'shield' | 'restart' | 'ring' | 'plug' | 'radar' | 'download' | 'file' | 'upload' | 'done';
  turning?: true;
}

/** What an upgrade shows of itself, in this order; the mechanical keyboard's leaves some out. */
export const FIRMWARE_UPGRADE_STEPS = {
  validating: { progress: 0, phase: 0, text: 'validating', icon: 'shield' },
  fetchingFirmware: { progress: 2, phase: 0, text: 'fetchingFirmware', icon: 'download' },
  toBootLoader: { progress: 5, phase: 0, text: 'toBootLoader', icon: 'restart', turning: true },
  preparing: { progress: 10, phase: 0, text: 'upgrading', icon: 'ring', turning: true },
  waitingStabilize: { progress: 20, phase: 0, text: 'upgrading', icon: 'ring', turning: true },
  selectBootLoader: { progress: 30, phase: 1, text: 'selectBootloader', icon: 'plug' },
  pollingReady: { progress: 35, phase: 1, text: 'pollingReady', icon: 'radar', turning: true },
  confirmingFirmware: { progress: 45, phase: 2, text: 'confirmingFirmware', icon: 'file' },
  startingTransfer: { progress: 55, phase: 2, text: 'startingTransfer', icon: 'upload' },
  writingData: { progress: 65, phase: 2, text: 'writingData', icon: 'upload' },
  finalizing: { progress: 85, phase: 3, text: 'finalizing', icon: 'ring', turning: true },
  completed: { progress: 100, phase: 3, text: 'completed', icon: 'done' },
} as const satisfies Record<string, Step>;

export type FirmwareUpgradeStep = keyof typeof FIRMWARE_UPGRADE_STEPS;
export const FIRMWARE_UPGRADE_INITIAL_STEP: FirmwareUpgradeStep = 'validating';

/**
 * Widened to Step, as the table's literal types lack turning where a step leaves it out.
 */
export const upgradeStep = (step: FirmwareUpgradeStep): Step => FIRMWARE_UPGRADE_STEPS[step];

/**
 * The satisfies check compares the built keys with the known texts, so a missing translation key
 * shows at compile time.
 */
const textOf = (step: FirmwareUpgradeStep, part: 'title' | 'description') =>
  translate(
    `keyboardDriver.setting.firmware.upgradeSteps.${FIRMWARE_UPGRADE_STEPS[step].text}.${part}` satisfies TextKey,
  );

export const getFirmwareUpgradeStepTitle = (step: FirmwareUpgradeStep) => textOf(step, 'title');
export const getFirmwareUpgradeStepDescription = (step: FirmwareUpgradeStep) => textOf(step, 'description');

/**
 * Gives the whole list instead of one string; Step.phase, 0 to 3 in the table, is the index into
 * it.
 */
export const getFirmwareUpgradePhases = () =>
  translate('keyboardDriver.setting.firmware.upgradePhases', { returnObjects: true });
