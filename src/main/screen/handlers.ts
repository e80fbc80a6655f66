import { app } from 'electron';
import { handle } from '../channels';
import { liveWindow, state } from '../state';
import { MainScreenCapture } from './MainScreenCapture';

export function setupScreenCaptureHandlers(): void {
  const capture = new MainScreenCapture();
  state.screenCapture = capture;
  const done = { success: true };
  handle('screen-capture:start', (options) => {
    const window = liveWindow();
    if (!window) return { success: false, error: '窗口不可用' };
    capture.start(window, options);
    return done;
  });
  handle('screen-capture:stop', () => {
    capture.stop();
    return done;
  });
  handle('screen-capture:is-running', () => capture.isRunning());
  handle('screen-capture:update-config', (options) => {
    capture.updateConfig(options);
    return done;
  });
  app.on('before-quit', () => capture.stop());
}
