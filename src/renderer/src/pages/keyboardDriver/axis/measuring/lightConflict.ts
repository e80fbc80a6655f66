import { useActiveDeviceStore, usePreviewDeviceStore, withActiveDeviceBatch } from '@/store/activeDevice';
import { useLightStore } from '@/store/device';

/** Who else plays light on the keyboard in use, in the order of their names. */
function lightUsers() {
  const id = useActiveDeviceStore.getState().connectedDeviceId;
  return {
    music: useLightStore.getState().openMusicService,
    preview: id !== null && usePreviewDeviceStore.getState().isDeviceInPreview(id),
  };
}

/** The names, out of `[music, preview]`, of those that play now. */
export function buildAxisLightConflictLabels([music, preview]: readonly string[]): string[] {
  const users = lightUsers();
  return [...(users.music ? [music] : []), ...(users.preview ? [preview] : [])];
}

/** Ends the music and holds up the preview, until their last frame has reached the keyboard. */
export async function stopLightUsers(): Promise<void> {
  const users = lightUsers();
  if (users.music) useLightStore.getState().setOpenMusicService(false);
  if (users.preview) usePreviewDeviceStore.getState().setPausePreviewSync(true);
  await withActiveDeviceBatch(async () => {}).catch((error) => console.error('[Axis] 灯光暂停失败:', error));
}
