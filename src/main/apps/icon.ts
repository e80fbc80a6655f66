import { app, nativeImage } from 'electron';

/** A large picture of the file as a data address; null when the system has none. */
export async function tryGetIconDataUrl(file: string): Promise<string | null> {
  try {
    const thumbnail = await nativeImage.createThumbnailFromPath(file, { width: 256, height: 256 });
    if (!thumbnail.isEmpty()) return thumbnail.toDataURL();
  } catch (error) {
    console.debug('[apps-service] createThumbnailFromPath miss:', file, error);
  }
  try {
    const icon = await app.getFileIcon(file, { size: process.platform === 'darwin' ? 'normal' : 'large' });
    return icon.isEmpty() ? null : icon.toDataURL();
  } catch (error) {
    console.warn('[apps-service] getFileIcon failed:', file, error);
    return null;
  }
}
