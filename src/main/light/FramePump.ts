import type { LightData, LightEngineDevice } from '@shared/lightScene';
import { GamingKeyboard2 } from '@shared/protocol';
import type { HIDService } from '../hid/HIDService';
import { type FrameTarget, syncLightMain } from './frameSender';
import { Repeats } from './repeats';

type Resolve = () => void;

/**
 * Sends live light. A keyboard's newest frame waits while an older one is on its way, and frames between them are never
 * sent: so a slow keyboard shows the present, and holds up no other. Every command to a keyboard goes first.
 */
export class FramePump {
  /** In the order of their first registration. */
  protected readonly devices = new Map<string, LightEngineDevice>();
  private hidService: Pick<HIDService, 'writeAndWaitResponse'> | null = null;
  private readonly failures = new Repeats();

  private readonly syncingDirectDevices = new Set<string>();
  private readonly pendingDirectFrames = new Map<string, LightData>();
  private readonly pausedDirectDevices = new Set<string>();
  private readonly directSyncPauseResolvers = new Map<string, Resolve[]>();

  private activeNormalSyncCount = 0;
  private syncPaused = false;
  private syncPausedResolvers: Resolve[] = [];

  setHIDService(service: Pick<HIDService, 'writeAndWaitResponse'>): void {
    this.hidService = service;
  }

  addDevice(device: LightEngineDevice): void {
    this.devices.set(device.deviceId, device);
    this.failures.forget(device.deviceId);
    console.log(`[LightEngine] 设备已添加 id=${device.deviceId} keys=${device.keyPositions.length}`);
  }

  removeDevice(deviceId: string): void {
    this.devices.delete(deviceId);
    this.pendingDirectFrames.delete(deviceId);
    this.resumeDevice(deviceId);
    console.log(`[LightEngine] 设备已移除 id=${deviceId}`);
  }

  clearDevices(): void {
    this.devices.clear();
    this.pendingDirectFrames.clear();
    this.failures.forget();
    for (const id of [...this.pausedDirectDevices]) this.resumeDevice(id);
  }

  /** Without a device id the frame is for every keyboard. */
  syncLightData(lightData: LightData, deviceId?: string): void {
    if (!this.hidService || this.syncPaused) return;
    const ids = deviceId === undefined || deviceId === null ? [...this.devices.keys()] : [deviceId];
    for (const id of ids) this.enqueueDirectFrame(id, lightData);
  }

  private enqueueDirectFrame(deviceId: string, lightData: LightData): void {
    if (!this.devices.has(deviceId) || this.isPaused(deviceId)) return;
    this.pendingDirectFrames.set(deviceId, lightData);
    if (this.syncingDirectDevices.has(deviceId)) return;
    this.syncingDirectDevices.add(deviceId);
    void this.drainDirectSyncForDevice(deviceId);
  }

  private async drainDirectSyncForDevice(deviceId: string): Promise<void> {
    while (!this.syncPaused) {
      const lightData = this.pendingDirectFrames.get(deviceId);
      const device = this.devices.get(deviceId);
      this.pendingDirectFrames.delete(deviceId);
      if (!lightData || !device) break;
      await this.sendFrame(device, lightData).catch((error) =>
        this.failures.tell(deviceId, `[LightEngine] syncLightData failed device=${deviceId}:`, error)
      );
    }
    this.syncingDirectDevices.delete(deviceId);
    this.answerDevicePause(deviceId);
  }

  protected sendFrame(device: LightEngineDevice, lightData: LightData): Promise<void> {
    return this.runNormalSync(() => syncLightMain(lightData, this.createMainProcessDevice(device), {
      priority: 'normal',
      shouldContinue: () => !this.syncPaused,
      // Whoever takes a keyboard out may close it in the middle of a frame.
      onFailure: (text, error) => this.devices.has(device.deviceId) && this.failures.tell(device.deviceId, text, error),
    }));
  }

  private createMainProcessDevice({ path, dataLength }: LightEngineDevice): FrameTarget {
    return {
      path,
      dataLength,
      protocol: GamingKeyboard2,
      writeAndWaitResponse: async (...args) => this.hidService!.writeAndWaitResponse(path, ...args),
    };
  }

  private async runNormalSync(send: () => Promise<void>): Promise<void> {
    this.activeNormalSyncCount++;
    try {
      await send();
    } finally {
      this.activeNormalSyncCount--;
      if (this.syncPaused && this.activeNormalSyncCount === 0) this.answerGlobalPause();
    }
  }

  protected get isSyncPaused(): boolean {
    return this.syncPaused;
  }

  protected isPaused(deviceId: string): boolean {
    return this.pausedDirectDevices.has(deviceId);
  }

  /** Resolves when nothing is on its way any more: a frame that is being sent ends with its present packet. */
  pauseSync(): Promise<void> {
    this.syncPaused = true;
    this.pendingDirectFrames.clear();
    if (this.activeNormalSyncCount === 0) return Promise.resolve();
    return new Promise((resolve) => {
      this.syncPausedResolvers.push(resolve);
    });
  }

  /** Who still waits for a pause that is over waits no longer. */
  resumeSync(): void {
    this.syncPaused = false;
    this.answerGlobalPause();
  }

  /** Resolves when the keyboard has its last frame. Its own pause lets that frame come to its end. */
  async pauseDeviceSync(actualDeviceId: string): Promise<void> {
    const ids = this.getDeviceIdsByActualDeviceId(actualDeviceId);
    for (const id of ids) {
      this.pausedDirectDevices.add(id);
      this.pendingDirectFrames.delete(id);
    }
    await Promise.all(
      ids.filter((id) => this.syncingDirectDevices.has(id)).map((id) => new Promise<void>((resolve) => {
        this.directSyncPauseResolvers.set(id, [...this.directSyncPauseResolvers.get(id) ?? [], resolve]);
      })),
    );
  }

  resumeDeviceSync(actualDeviceId: string): void {
    for (const id of this.getDeviceIdsByActualDeviceId(actualDeviceId)) this.resumeDevice(id);
  }

  private resumeDevice(deviceId: string): void {
    this.pausedDirectDevices.delete(deviceId);
    this.answerDevicePause(deviceId);
  }

  private getDeviceIdsByActualDeviceId(actualDeviceId: string): string[] {
    return [...this.devices.values()]
      .filter((device) => (device.actualDeviceId ?? device.deviceId) === actualDeviceId)
      .map(({ deviceId }) => deviceId);
  }

  private answerGlobalPause(): void {
    for (const resolve of this.syncPausedResolvers.splice(0)) resolve();
  }

  private answerDevicePause(deviceId: string): void {
    const waiting = this.directSyncPauseResolvers.get(deviceId);
    this.directSyncPauseResolvers.delete(deviceId);
    for (const resolve of waiting ?? []) resolve();
  }
}
