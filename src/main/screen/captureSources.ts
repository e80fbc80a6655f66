import { desktopCapturer, type SourcesOptions } from 'electron';
import type { CaptureSource } from '@shared/channels';

/** The windows and screens that can be captured, with small pictures that can cross to the page. */
export async function listCaptureSources(options: SourcesOptions): Promise<CaptureSource[]> {
  const sources = await desktopCapturer.getSources(options);
  return sources.map(({ id, name, thumbnail }) => ({ id, name, thumbnail: thumbnail.toDataURL() }));
}
