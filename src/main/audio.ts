import type { SourcesOptions } from 'electron';
import { handle } from './channels';
import { listCaptureSources } from './screen/captureSources';

export function setupAudioHandlers(): void {
  handle('desktop-capturer:getSources', async (options) => {
    try {
      return await listCaptureSources(options as SourcesOptions);
    } catch (error) {
      console.error('获取音频源失败:', error);
      throw error;
    }
  });
  handle('rtaudio:start', () => {
    console.warn('[Audio] There is no native audio capture; the page captures the desktop');
    throw new Error('Native audio capture is not available: capture the desktop with its sound instead');
  });
  handle('rtaudio:stop', () => {
    console.log('[Audio] There is no native audio capture to stop');
    return { success: true };
  });
}
