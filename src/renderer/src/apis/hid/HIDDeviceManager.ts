import { isHostEnvironment } from '@/lib/environment';
import type { BrowserHidDevice } from './browserHid';
import { createHIDDevice } from './createHIDDevice';
import { DeviceBatches } from './DeviceBatches';
import type { Connection, ConnectRequest, DeviceInfo, HIDDeviceOptions, IHIDDevice, ReportData } from './IHIDDevice';
import { Listeners } from './Listeners';
import { openSyncCompanion } from './syncCompanion';
import { WebHIDDevice } from './WebHIDDevice';

export interface DeviceItem {
  id: string;
  device: IHIDDevice;
  info: DeviceInfo;
  /** Milliseconds since the epoch. */
  connectedAt: number;
  deviceObjectRef?: WeakRef<BrowserHidDevice>;
  /** The keyboard's second interface, on which it tells of its own changes. */
  syncDevice?: IHIDDevice;
  isSeekingSyncDevice?: boolean;
}

export interface DeviceManagerOptions {
  /** Laid under the options of every connection. */
  defaultDeviceConfig?: HIDDeviceOptions;
  /** How long after a failure the second interface is tried again; twice as long after each further one. */
  companionRetryMs?: number;
  onDeviceConnected?(deviceId: string, info: DeviceInfo): void;
  onDeviceDisconnected?(deviceId: string, info: DeviceInfo): void;
  onError?(deviceId: string, error: Error): void;
}

type InfoListener = (deviceId: string, info: DeviceInfo) => void;
type DataListener = (deviceId: string, data: DataView) => void;

const grantedObject = (device: IHIDDevice) => (device instanceof WebHIDDevice ? device.getDevice() : undefined);

const LONGEST_RETRY_MS = 60_000;

const randomText = () => Array.from({ length: 6 }, () => Math.floor(Math.random() * 36).toString(36)).join('');

/** The UI's one way to its devices: a registry of what is connected, by device id. */
export class HIDDeviceManager extends DeviceBatches {
  private readonly devices = new Map<string, DeviceItem>();
  private readonly webDeviceToId = new WeakMap<BrowserHidDevice, string>();
  private readonly connecting = new Map<string, Promise<string>>();
  private readonly disconnecting = new Map<string, Promise<void>>();
  private readonly globalConnectListeners = new Listeners<Parameters<InfoListener>>(
    '[HIDDeviceManager] 连接监听器异常:',
  );
  private readonly globalDisconnectListeners = new Listeners<Parameters<InfoListener>>(
    '[HIDDeviceManager] 断开监听器异常:',
  );
  private readonly globalDataListeners = new Listeners<Parameters<DataListener>>('[HIDDeviceManager] 数据监听器异常:');

  constructor(private readonly config: DeviceManagerOptions = {}) {
    super();
  }

  generateDeviceId(deviceInfo: ConnectRequest, deviceObject?: BrowserHidDevice): string {
    if (isHostEnvironment()) {
      if (!deviceInfo.path) throw new Error('A device of the host must have a path');
      return deviceInfo.path;
    }
    const known = deviceObject && this.webDeviceToId.get(deviceObject);
    if (known) return known;
    const id = `${deviceInfo.vendorId}-${deviceInfo.productId}-${Date.now()}-${randomText()}`;
    if (deviceObject) this.webDeviceToId.set(deviceObject, id);
    return id;
  }

  /** Calls for one id that overlap share one connection; one that meets a disconnect waits for its end. */
  async connectDevice(deviceInfo: ConnectRequest, customConfig?: HIDDeviceOptions): Promise<string> {
    try {
      const deviceId = this.generateDeviceId(deviceInfo, deviceInfo.deviceObject);
      await this.disconnecting.get(deviceId)?.catch(() => {});
      if (this.devices.has(deviceId)) {
        console.warn(`设备 ${deviceId} 已连接，返回现有实例`);
        return deviceId;
      }
      const connection = this.connecting.get(deviceId) ?? this.openDevice(deviceId, deviceInfo, customConfig)
        .finally(() => this.connecting.delete(deviceId));
      this.connecting.set(deviceId, connection);
      return await connection;
    } catch (error) {
      console.error('连接设备失败:', error);
      throw error;
    }
  }

  private async openDevice(id: string, request: ConnectRequest, customConfig: HIDDeviceOptions = {}) {
    const options = { ...this.config.defaultDeviceConfig, ...customConfig };
    const device = createHIDDevice({ ...options, ...this.deviceCallbacks(id, customConfig) });
    const { vendorId, productId, path, usagePage, usage, deviceObject } = request;
    const target = isHostEnvironment()
      ? { vendorId, productId, path }
      : deviceObject
      ? { deviceObject }
      : { vendorId, productId, usagePage, usage };
    try {
      const info = await device.connectToAuthorizedDevice(target);
      const deviceObjectRef = deviceObject && new WeakRef(deviceObject);
      this.devices.set(id, { id, device, info, connectedAt: Date.now(), deviceObjectRef });
      console.info(`设备已连接: ${id}`, info);
      if (!options.skipSyncCompanion) void this.connectSyncCompanion(id, info);
      return id;
    } catch (error) {
      await device.destroy().catch(() => {});
      throw error;
    }
  }

  private deviceCallbacks(deviceId: string, customConfig: HIDDeviceOptions): HIDDeviceOptions {
    const { config } = this;
    return {
      onConnect: (info) => {
        config.onDeviceConnected?.(deviceId, info);
        this.notifyConnect(deviceId, info);
        customConfig.onConnect?.(info);
      },
      onDisconnect: (info) => {
        this.removeDevice(deviceId);
        this.notifyDisconnect(deviceId, info);
        config.onDeviceDisconnected?.(deviceId, info);
        customConfig.onDisconnect?.(info);
      },
      onDataReceived: (data) => {
        this.notifyData(deviceId, data);
        customConfig.onDataReceived?.(data);
        config.defaultDeviceConfig?.onDataReceived?.(data);
      },
      onError: (error) => {
        config.onError?.(deviceId, error);
        customConfig.onError?.(error);
      },
    };
  }

  /** In the browser the user picks the device, on the desktop the first one that matches a filter is taken. */
  async requestAndConnectDevice(customConfig?: HIDDeviceOptions): Promise<string> {
    try {
      const options = { ...this.config.defaultDeviceConfig, ...customConfig };
      const finder = createHIDDevice(options);
      const info = await finder.connect();
      const deviceObject = grantedObject(finder);
      await finder.destroy();
      return await this.connectDevice(
        { ...info, deviceObject },
        { ...options, filters: undefined, onDataReceived: customConfig?.onDataReceived },
      );
    } catch (error) {
      console.error('请求设备失败:', error);
      throw error;
    }
  }

  async disconnectDevice(deviceId: string): Promise<void> {
    console.info('[HIDDeviceManager] disconnectDevice start', deviceId);
    const item = this.devices.get(deviceId);
    if (!item) {
      console.warn(`设备 ${deviceId} 不存在`);
      return;
    }
    const running = this.disconnecting.get(deviceId) ?? this.closeDevice(item)
      .finally(() => this.disconnecting.delete(deviceId));
    this.disconnecting.set(deviceId, running);
    await running;
  }

  private async closeDevice(item: DeviceItem) {
    try {
      if (item.syncDevice) {
        console.info('[HIDDeviceManager] before destroy sync companion', item.id);
        await this.destroyCompanion(item.syncDevice);
        console.info('[HIDDeviceManager] after destroy sync companion', item.id);
      }
      console.info('[HIDDeviceManager] before disconnect main device', item.id);
      await item.device.disconnect(true);
      console.info('[HIDDeviceManager] after disconnect main device', item.id);
      this.devices.delete(item.id);
      console.info(`设备已断开: ${item.id}`);
    } catch (error) {
      console.error(`断开设备 ${item.id} 失败:`, error);
      throw error;
    }
  }

  removeDevice(deviceId: string) {
    const companion = this.devices.get(deviceId)?.syncDevice;
    if (companion) void this.destroyCompanion(companion);
    this.devices.delete(deviceId);
    console.info(`设备已移除: ${deviceId}`);
  }

  private destroyCompanion(companion: IHIDDevice) {
    return companion.destroy().catch((error) => console.warn('清理同步伴侣设备失败:', error));
  }

  /** Its reports are passed on under the keyboard's id. A companion that comes too late ends itself. */
  async connectSyncCompanion(
    mainDeviceId: string,
    mainDeviceInfo: DeviceInfo,
    retryMs = this.config.companionRetryMs ?? 1000,
  ): Promise<void> {
    const item = this.devices.get(mainDeviceId);
    const tryLater = () =>
      void setTimeout(() => {
        if (item && this.devices.get(mainDeviceId) === item) this.ensureSyncCompanion(mainDeviceId, 2 * retryMs);
      }, Math.min(retryMs, LONGEST_RETRY_MS));
    if (item) item.isSeekingSyncDevice = true;
    try {
      const companion = await openSyncCompanion(mainDeviceId, mainDeviceInfo, item && grantedObject(item.device), {
        onDataReceived: (data) => this.notifyData(mainDeviceId, data),
        onDisconnect: tryLater,
      });
      if (!companion) return;
      if (item && this.devices.get(mainDeviceId) === item) {
        item.syncDevice = companion;
        console.info(`同步伴侣设备已连接: ${mainDeviceId}`);
      } else {
        console.info('[HIDDeviceManager] main device missing after sync connected, destroy sync', mainDeviceId);
        await companion.destroy();
      }
    } catch (error) {
      console.warn('连接同步伴侣设备失败（降级运行）:', error);
      tryLater();
    } finally {
      if (item) item.isSeekingSyncDevice = false;
    }
  }

  /** For a keyboard that was opened without its companion, or has lost it. */
  ensureSyncCompanion(deviceId: string, retryMs?: number) {
    const item = this.devices.get(deviceId);
    if (!item || item.isSeekingSyncDevice || item.syncDevice?.getConnection()) return;
    void this.connectSyncCompanion(deviceId, item.info, retryMs);
  }

  /** Through which the keyboard's own reports come; none while they can't be heard. */
  getSyncConnection(deviceId: string): Connection | undefined {
    return this.devices.get(deviceId)?.syncDevice?.getConnection();
  }

  async disconnectAll(): Promise<void> {
    await Promise.allSettled(this.getConnectedDeviceIds().map((id) => this.disconnectDevice(id)));
  }

  async sendToDevice(deviceId: string, data: ReportData, reportId?: number): Promise<void> {
    const device = this.getDevice(deviceId);
    if (!device) throw new Error(`设备 ${deviceId} 未连接`);
    await device.sendData(data, reportId);
  }

  async sendToDevices(deviceIds: readonly string[], data: ReportData, reportId?: number): Promise<void> {
    await Promise.all(deviceIds.map(async (id) => {
      if (!this.devices.has(id)) return console.warn(`设备 ${id} 未连接，跳过`);
      await this.sendToDevice(id, data, reportId)
        .catch((error) => console.error(`向设备 ${id} 发送数据失败:`, error));
    }));
  }

  getDevice(deviceId: string) {
    return this.devices.get(deviceId)?.device;
  }

  getDeviceInfo(deviceId: string) {
    return this.devices.get(deviceId)?.info;
  }

  getConnectedDevices(): Map<string, DeviceInfo> {
    return new Map([...this.devices].map(([id, { info }]) => [id, info]));
  }

  getConnectedDeviceIds() {
    return [...this.devices.keys()];
  }

  isDeviceConnected(deviceId: string) {
    return this.devices.has(deviceId);
  }

  getDeviceCount() {
    return this.devices.size;
  }

  async destroy(): Promise<void> {
    await this.disconnectAll();
    this.devices.clear();
    this.globalConnectListeners.clear();
    this.globalDisconnectListeners.clear();
    this.globalDataListeners.clear();
  }

  /** Each returns its remover. A connect listener runs before the device is registered. */
  onDeviceConnect = (listener: InfoListener) => this.globalConnectListeners.add(listener);
  offDeviceConnect = (listener: InfoListener) => this.globalConnectListeners.remove(listener);
  onDeviceDisconnect = (listener: InfoListener) => this.globalDisconnectListeners.add(listener);
  offDeviceDisconnect = (listener: InfoListener) => this.globalDisconnectListeners.remove(listener);
  onDeviceData = (listener: DataListener) => this.globalDataListeners.add(listener);
  offDeviceData = (listener: DataListener) => this.globalDataListeners.remove(listener);
  notifyConnect: InfoListener = (...args) => this.globalConnectListeners.notify(...args);
  notifyDisconnect: InfoListener = (...args) => this.globalDisconnectListeners.notify(...args);
  notifyData: DataListener = (...args) => this.globalDataListeners.notify(...args);
}
