export { MaterialPreviewModel } from './MaterialPreviewModel';
export type { PreviewKeyboard } from './KeyboardModels';
export { neverStarted } from './startMark';
export type * from './state';
