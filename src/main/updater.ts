import { app } from 'electron';
import { handle } from './channels';

/** Online update is switched off: only the version is a real answer. */
export function setupUpdaterHandlers(): void {
  handle('updater:get-version', () => app.getVersion());
  handle('updater:renderer-ready', () => ({ success: true }));
  handle('updater:check-for-updates', () => null);
  handle('updater:download-update', () => {
    throw new Error('在线更新已关闭');
  });
  handle('updater:quit-and-install', () => {});
  handle('updater:get-feed-url', () => ({ url: 'disabled' }));
}
