import { deviceManager } from '@/apis/hid';
import { useActiveDeviceStore } from './activeDevice';
import { usePreviewDeviceStore } from './previewDevices';

/** Open batches over all keyboards. The light pauses when the first opens and goes on when the last closes. */
let globalBatchDepth = 0;
/** Ends when no frame of light is on its way any more; batches that open meanwhile wait for it too. */
let lightHasPaused = Promise.resolve();

export function enterGlobalBatch(): boolean {
  globalBatchDepth += 1;
  return globalBatchDepth === 1;
}

export function exitGlobalBatch(): boolean {
  globalBatchDepth = Math.max(0, globalBatchDepth - 1);
  return globalBatchDepth === 0;
}

const PAUSE_LIMIT_MS = 3000;

/** A light that does not pause costs a change some time, but never keeps it from being made. */
async function pauseLight() {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const limit = new Promise<void>((resolve) => {
    timer = setTimeout(() => {
      console.warn('[DeviceBatch] the light does not pause');
      resolve();
    }, PAUSE_LIMIT_MS);
  });
  await Promise.race([window.lightEngine?.pauseSync(), limit]).finally(() => clearTimeout(timer));
}

function resumeLight() {
  usePreviewDeviceStore.setState({ isBatchOpen: false });
  void window.lightEngine?.resumeSync().catch((error) => console.warn('[DeviceBatch] resume failed:', error));
}

/** Runs device commands while live light is paused everywhere and this keyboard refuses "normal" sends. */
export async function withHighPriorityBatch<T>(connectedDeviceId: string, fn: () => Promise<T>): Promise<T> {
  const isFirstGlobal = enterGlobalBatch();
  try {
    if (isFirstGlobal) {
      usePreviewDeviceStore.setState({ isBatchOpen: true });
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
