import { useActiveDeviceStore, usePreviewDeviceStore, withActiveDeviceBatch } from '@/store/activeDevice';
import { useLightStore } from './light';

/** Who else plays light on the keyboard in use. */
export function lightUsers() {
  const id = useActiveDeviceStore.getState().connectedDeviceId;
  return {
    music: useLightStore.getState().openMusicService,
    preview: id !== null && usePreviewDeviceStore.getState().litDeviceIds.has(id),
  };
}

/**
 * Ends the music, also one that still waits for its sound, and holds up the preview at once. Waits until their last frame
 * has reached the keyboard.
 */
export async function stopLightUsers(): Promise<void> {
  const users = lightUsers();
  useLightStore.getState().closeMusicService();
  if (users.preview) usePreviewDeviceStore.getState().setPausePreviewSync(true);
  if (!users.music && !users.preview) return;
  await withActiveDeviceBatch(async () => {}).catch((error) => console.error('[Light] 灯光暂停失败:', error));
}
