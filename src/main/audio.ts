import { desktopCapturer, type SourcesOptions } from 'electron';
import { handle } from './channels';

export function setupAudioHandlers(): void {
  handle('desktop-capturer:getSources', async (options) => {
    try {
      const sources = await desktopCapturer.getSources(options as SourcesOptions);
      // A native picture cannot cross to the page.
      return sources.map(({ id, name, thumbnail }) => ({ id, name, thumbnail: thumbnail.toDataURL() }));
    } catch (error) {
      console.error('获取音频源失败:', error);
      throw error;
    }
  });
  handle('rtaudio:start', () => {
    throw new Error('Native audio capture is not available: capture the desktop with its sound instead');
  });
  handle('rtaudio:stop', () => ({ success: true }));
}
