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

/** Ends the music and holds up the preview at once, and waits until their last frame has reached the keyboard. */
export async function stopLightUsers(): Promise<void> {
  const users = lightUsers();
  if (users.music) useLightStore.getState().closeMusicService();
  if (users.preview) usePreviewDeviceStore.getState().setPausePreviewSync(true);
  await withActiveDeviceBatch(async () => {}).catch((error) => console.error('[Light] 灯光暂停失败:', error));
}
