import { app, dialog } from 'electron';

/** Half a host would keep the single-instance lock without a window, and every later start would end in silence. */
export function giveUp(error: unknown): void {
  console.error('Lumivane could not start:', error);
  dialog.showErrorBox('Lumivane could not start', error instanceof Error ? error.message : String(error));
  app.exit(1);
}
