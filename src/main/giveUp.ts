import { app, dialog } from 'electron';

/** Half a host would keep the single-instance lock without a window, and every later start would end in silence. */
export function giveUp(error: unknown): void {
  console.error('Lumivane cannot run:', error);
  dialog.showErrorBox('Lumivane cannot run', error instanceof Error ? error.message : String(error));
  app.exit(1);
}
