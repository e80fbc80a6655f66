/*
 * Registers the answers to the `apps:` requests and leaves the work to the neighbouring modules.
 * What they return is wrapped into objects that tell success from failure, except for the two
 * launches, whose functions answer directly.
 */
import { messageOf } from '@shared/messageOf';
import { handle } from '../channels';
import { pickEntry, readShortcutEntry } from './entries';
import { tryGetIconDataUrl } from './icon';
import { launchPath, launchUrl } from './launch';
import { scanStartMenu, startMenuRoots } from './startMenu';

export function setupAppsHandlers(): void {
  handle('apps:scan-start-menu', async () => {
    try {
      // Elsewhere there is no Start menu, so the scan is given no folders.
      const roots = process.platform === 'win32' ? startMenuRoots() : [];
      return { success: true, items: await scanStartMenu(roots, readShortcutEntry) };
    } catch (error) {
      console.error('[apps-service] scan-start-menu failed:', error);
      return { success: false, error: messageOf(error), items: [] };
    }
  });
  handle('apps:pick-file', async () => {
    const entry = await pickEntry();
    // `pickEntry` returns null when nothing was chosen, which counts as cancelled and not as an
    // error.
    return { success: !!entry, canceled: !entry, entry };
  });
  handle('apps:get-icon', async (filePath) => {
    // The declared type does not bind the caller at run time, hence the check.
    if (typeof filePath !== 'string' || !filePath) return { success: false, icon: null };
    return { success: true, icon: await tryGetIconDataUrl(filePath) };
  });
  handle('apps:launch-url', launchUrl);
  handle('apps:launch-path', launchPath);
}
