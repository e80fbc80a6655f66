import type { IHIDDevice } from './IHIDDevice';

/** Who may send to a device: while a batch of commands is under way, live light waits. */
export abstract class DeviceBatches {
  private readonly deviceBatchDepth = new Map<string, number>();
  /** Devices that one job has for itself, and what tells it that nobody else works there any more. */
  private readonly reserved = new Map<string, () => void>();

  abstract getDevice(deviceId: string): IHIDDevice | undefined;

  /** True when this is the first level. */
  enterDeviceBatch(deviceId: string): boolean {
    const depth = this.deviceBatchDepth.get(deviceId) ?? 0;
    this.deviceBatchDepth.set(deviceId, depth + 1);
    return depth === 0;
  }

  /** True when no level is left. */
  exitDeviceBatch(deviceId: string): boolean {
    const depth = (this.deviceBatchDepth.get(deviceId) ?? 0) - 1;
    if (depth > 0) this.deviceBatchDepth.set(deviceId, depth);
    else this.deviceBatchDepth.delete(deviceId);
    if (depth <= 0) this.reserved.get(deviceId)?.();
    return depth <= 0;
  }

  /** Meanwhile the device refuses "normal" sends. */
  async runWithDeviceBatch<T>(deviceId: string, fn: () => Promise<T>): Promise<T> {
    if (this.reserved.has(deviceId) && !this.deviceBatchDepth.has(deviceId)) throw new Error('Device closed');
    if (this.enterDeviceBatch(deviceId)) this.getDevice(deviceId)?.setSuppressNormal(true);
    try {
      return await fn();
    } finally {
      if (this.exitDeviceBatch(deviceId)) this.getDevice(deviceId)?.setSuppressNormal(false);
    }
  }

  /** Begins when the batches under way have ended. Until the job is over no other one reaches the device. */
  async runAlone<T>(deviceId: string, job: () => Promise<T>): Promise<T> {
    const earlier = this.reserved.get(deviceId);
    await new Promise<void>((resolve) => {
      this.reserved.set(deviceId, resolve);
      if (!this.deviceBatchDepth.has(deviceId)) resolve();
    });
    try {
      return await job();
    } finally {
      if (earlier) this.reserved.set(deviceId, earlier);
      else this.reserved.delete(deviceId);
    }
  }
}
