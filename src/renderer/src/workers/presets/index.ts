export type { PresetFrame, PresetRequest } from './messages';
export { isLate, leftOut } from './presetError';
export { openPresetWorker, type PresetWorker } from './openPresetWorker';
export { PathLength } from './sandbox/dashes';
export { limits } from './sandbox/limits';
export { playOnStage } from './stage/playOnStage';
export { evalPresetCodes, type Evaluated } from './evalPresetCodes';
