export type { PresetFrame, PresetReply, PresetRequest } from './messages';
export { openPresetWorker, type PresetWorker } from './openPresetWorker';
export { playOnStage, type Stage, type StageShape } from './stage/playOnStage';
export { evalPresetCode, evalPresetCodes, type Evaluated } from './readRecords';
