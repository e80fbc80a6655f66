import { deviceConfigManager } from '@/data/deviceConfig';
import {
  getActiveDevice,
  isPreviewing,
  resolveConfigProductId,
  useActiveDeviceStore,
  useDeviceInfoStore,
  usePreviewDeviceStore,
  withActiveDeviceBatch,
} from '@/store/activeDevice';
import { useLightStore } from './light';

/** Whether the keyboard in use stays as it is, whatever plays. One that has not described itself may show it. */
export function showsNoMusic() {
  const { _productId: reported } = useDeviceInfoStore.getState().deviceInfoData;
  const productId = resolveConfigProductId(reported, getActiveDevice()?.getDeviceInfo()?.productId, 0);
  return reported > 0 && !deviceConfigManager.getConfig(productId)?.layout?.music;
}

/** Who else plays light on the keyboard in use. A preview that was held up lights nothing. */
export function lightUsers() {
  return {
    music: useLightStore.getState().openMusicService && !showsNoMusic(),
    preview: isPreviewing(useActiveDeviceStore.getState().connectedDeviceId),
  };
}

/**
 * Ends the music, also one that still waits for its sound, and holds up the preview at once on the keyboard in use. Waits
 * until their last frame has reached it.
 */
export async function stopLightUsers(): Promise<void> {
  const users = lightUsers();
  const { connectedDeviceId: id } = useActiveDeviceStore.getState();
  if (!showsNoMusic()) useLightStore.getState().closeMusicService();
  if (id) usePreviewDeviceStore.getState().pausePreviewOn(id);
  if (!users.music && !users.preview) return;
  await withActiveDeviceBatch(async () => {}).catch((error) => console.error('[Light] 灯光暂停失败:', error));
}
