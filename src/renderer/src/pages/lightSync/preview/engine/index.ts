export { MaterialPreviewModel } from './MaterialPreviewModel';
export type { PreviewKeyboard } from './KeyboardModels';
export { hasEndedPage } from './playingMark';
export type * from './state';
