import { usePreviewDeviceStore } from '@/store/activeDevice';
import { lightUsers } from '@/store/device';

/** The names, out of `[music, preview]`, of those that play light on the keyboard now. A preview that waits does not. */
export function buildAxisLightConflictLabels([music, preview]: readonly string[]): string[] {
  const users = lightUsers();
  const isPreviewing = users.preview && !usePreviewDeviceStore.getState().pausePreviewSync;
  return [...(users.music ? [music] : []), ...(isPreviewing ? [preview] : [])];
}
