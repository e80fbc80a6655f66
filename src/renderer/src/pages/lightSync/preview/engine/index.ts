export { MaterialPreviewModel } from './MaterialPreviewModel';
export type { PreviewKeyboard } from './KeyboardModels';
export type * from './state';
