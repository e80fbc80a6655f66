export { MaterialPreviewModel } from './MaterialPreviewModel';
export type { PreviewKeyboard } from './KeyboardModels';
export { hasEndedPage, hasSurvived } from './playingMark';
export { chosenOf } from './PresetPlayer';
export type * from './state';
