/*
 * Picks the procedure for an upgrade mode; the Record type makes a mode without a runner fail to
 * compile.
 */
import type { FirmwareUpgradeMode } from '@/lib/firmwareUpgrade';
import type { FirmwareUpgradeRunner } from './procedure';
import { firmwareUpgradeRunner8k } from './runner8k';
import { firmwareUpgradeRunnerMechanical } from './runnerMechanical';

const RUNNERS: Record<FirmwareUpgradeMode, FirmwareUpgradeRunner> = {
  '8k': firmwareUpgradeRunner8k,
  mechanical: firmwareUpgradeRunnerMechanical,
};

export const getFirmwareUpgradeRunner = (mode: FirmwareUpgradeMode): FirmwareUpgradeRunner => RUNNERS[mode];
