let isUnsaved = () => false;

/** Whether the canvas of the effect creator holds what is saved nowhere: it goes when the program ends. */
export const hasUnsavedDrawing = () => isUnsaved();

export function watchDrawing(look: () => boolean): void {
  isUnsaved = look;
}
