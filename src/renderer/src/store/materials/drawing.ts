let isThere = () => false;

/** Whether a drawing is on the canvas of the effect creator: it goes when the program ends. */
export const hasDrawing = () => isThere();

export function watchDrawing(look: () => boolean): void {
  isThere = look;
}
