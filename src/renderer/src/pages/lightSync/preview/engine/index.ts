export { MaterialPreviewModel } from './MaterialPreviewModel';
export type { PreviewKeyboard } from './KeyboardModels';
export { hasEndedPage } from './playingMark';
export { chosenOf } from './PresetPlayer';
export type * from './state';
