export type { PresetFrame, PresetReply, PresetRequest } from './messages';
export { openPresetWorker, type PresetWorker } from './openPresetWorker';
export { evalPresetCode, evalPresetCodes, type Evaluated } from './readRecords';
