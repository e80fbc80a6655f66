let drawing = { isUnsaved: () => false, forget: () => {} };

/** Whether the effect creator's canvas holds what is saved nowhere: it goes when the program ends or its user signs out. */
export const hasUnsavedDrawing = () => drawing.isUnsaved();

/** Whoever comes next finds an empty canvas, and no step back. */
export const forgetDrawing = () => drawing.forget();

export function watchDrawing(isUnsaved: () => boolean, forget: () => void): void {
  drawing = { isUnsaved, forget };
}
