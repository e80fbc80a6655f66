import { deviceManager } from '@/apis/hid';
import { useActiveDeviceStore, usePreviewDeviceStore } from '@/store/activeDevice';

/** Open batches over all keyboards. The light pauses when the first opens and goes on when the last closes. */
let globalBatchDepth = 0;
let pausedThePreview = false;
/** Ends when no frame of light is on its way any more; batches that open meanwhile wait for it too. */
let lightHasPaused = Promise.resolve();
/** The host answers within the time that it gives a keyboard. Light that does not stop shall not stop a change. */
const PAUSE_LIMIT = 5000;

export function enterGlobalBatch(): boolean {
  globalBatchDepth += 1;
  return globalBatchDepth === 1;
}

export function exitGlobalBatch(): boolean {
  globalBatchDepth = Math.max(0, globalBatchDepth - 1);
  return globalBatchDepth === 0;
}

function pausePreview() {
  const preview = usePreviewDeviceStore.getState();
  if (preview.previewDeviceIds.size === 0 || preview.pausePreviewSync) return;
  preview.setPausePreviewSync(true);
  pausedThePreview = true;
}

async function pauseLight(): Promise<void> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const late = new Promise((_, reject) => {
    timer = setTimeout(() => reject(new Error(`The light did not pause within ${PAUSE_LIMIT} ms`)), PAUSE_LIMIT);
  });
  await Promise.race([window.lightEngine?.pauseSync(), late])
    .catch((error) => console.warn('[DeviceBatch] pause failed:', error));
  clearTimeout(timer);
}

function resumeLight() {
  if (pausedThePreview) usePreviewDeviceStore.getState().setPausePreviewSync(false);
  pausedThePreview = false;
  void window.lightEngine?.resumeSync().catch((error) => console.warn('[DeviceBatch] resume failed:', error));
}

/** Runs device commands while live light is paused everywhere and this keyboard refuses "normal" sends. */
export async function withHighPriorityBatch<T>(connectedDeviceId: string, fn: () => Promise<T>): Promise<T> {
  const isFirstGlobal = enterGlobalBatch();
  try {
    if (isFirstGlobal) {
      pausePreview();
      lightHasPaused = pauseLight();
    }
    await lightHasPaused;
    return await deviceManager.runWithDeviceBatch(connectedDeviceId, fn);
  } finally {
    if (exitGlobalBatch()) resumeLight();
  }
}

export async function withActiveDeviceBatch<T>(fn: () => Promise<T>): Promise<T> {
  const { connectedDeviceId } = useActiveDeviceStore.getState();
  if (!connectedDeviceId) throw new Error('未连接设备');
  return withHighPriorityBatch(connectedDeviceId, fn);
}
