import { app, dialog } from 'electron';
import { messageOf } from '@shared/messageOf';

/** Half a host would keep the single-instance lock without a window, and every later start would end in silence. */
export function giveUp(error: unknown): void {
  console.error('Lumivane cannot run:', error);
  dialog.showErrorBox('Lumivane cannot run', messageOf(error));
  app.exit(1);
}
