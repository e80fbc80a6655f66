export type { PresetFrame, PresetRequest } from './messages';
export { isLate } from './presetError';
export { openPresetWorker, type PresetWorker } from './openPresetWorker';
export { limits } from './sandbox/limits';
export { playOnStage } from './stage/playOnStage';
export { evalPresetCodes, type Evaluated } from './evalPresetCodes';
