import { handle } from '../channels';
import { liveWindow } from '../state';

const notYet = { success: false, error: 'Screen sampling is not available yet' };

/** Until the screen sampler stands, it never runs. */
export function setupScreenCaptureHandlers(): void {
  handle('screen-capture:start', () => (liveWindow() ? notYet : { success: false, error: '窗口不可用' }));
  handle('screen-capture:update-config', () => notYet);
  handle('screen-capture:stop', () => ({ success: true }));
  handle('screen-capture:is-running', () => false);
}
