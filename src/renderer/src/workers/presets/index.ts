export type { PresetFrame, PresetRequest } from './messages';
export { openPresetWorker, type PresetWorker } from './openPresetWorker';
export { playOnStage } from './stage/playOnStage';
export { evalPresetCodes, type Evaluated } from './evalPresetCodes';
