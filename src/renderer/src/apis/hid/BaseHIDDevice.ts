import { getDataLength, getDeviceProtocol } from '@/data/deviceConfig/device-config';
import type { Priority } from '@shared/channels';
import { within } from '@shared/promises';
import { ApiConstants, COMMAND_REPORT_ID, type CommandTable } from '@shared/protocol';
import type {
  Connection,
  ConnectRequest,
  DeviceInfo,
  HIDDeviceOptions,
  IHIDDevice,
  ReportData,
  ResponseFilter,
} from './IHIDDevice';
import { SendQueue, toError } from './SendQueue';

/** What a transport has opened and the device object has not taken over yet. */
export interface OpenedDevice {
  info: DeviceInfo;
  /** Makes it the device object's own and gives back what it held before. */
  take(): void;
  release(): Promise<void>;
}

function complete(options: HIDDeviceOptions) {
  const { reconnect = {}, timeout = {} } = options;
  return {
    ...options,
    defaultDataLength: options.defaultDataLength ?? ApiConstants.DEFAULT_DATA_LENGTH,
    enableQueue: options.enableQueue !== false,
    reconnect: { ...reconnect, maxAttempts: reconnect.maxAttempts || 5, delay: reconnect.delay || 1000 },
    // The system may list its devices four times meanwhile, each time for ten seconds.
    timeout: { connect: timeout.connect ?? 45_000, send: timeout.send ?? 5000 },
  };
}

/** One device of the UI, whatever transport reaches it. */
export abstract class BaseHIDDevice extends SendQueue implements IHIDDevice {
  protected readonly config: ReturnType<typeof complete>;
  private deviceInfo?: DeviceInfo;
  private connection?: Connection;
  private isConnected = false;
  private protocol?: CommandTable;
  private dataLength: number;
  private reconnectAttempts = 0;
  private reconnectTimer?: ReturnType<typeof setTimeout>;
  private isReconnecting = false;
  private lastDeviceInfo?: DeviceInfo;
  private disconnecting?: Promise<void>;
  private timesDestroyed = 0;

  constructor(options: HIDDeviceOptions = {}) {
    super();
    this.config = complete(options);
    this.protocol = this.config.defaultProtocol;
    this.dataLength = this.config.defaultDataLength;
  }

  abstract connect(): Promise<DeviceInfo>;
  abstract connectToAuthorizedDevice(request?: ConnectRequest): Promise<DeviceInfo>;
  abstract sendDataAndWaitResponse(
    data: ReportData,
    reportId?: number,
    timeoutMs?: number,
    responseFilter?: ResponseFilter,
    priority?: Priority,
  ): Promise<number[]>;
  protected abstract isDeviceValid(): boolean;
  protected abstract closeDevice(): Promise<void>;
  protected abstract setupDataListener(): void;
  protected abstract removeDataListener(): void;
  protected abstract setupDisconnectListener(): void;
  protected abstract removeDisconnectListener(): void;

  /** The operation itself goes on when the time is up. */
  protected withTimeout<T>(operation: Promise<T>, timeoutMs: number, errorMessage: string): Promise<T> {
    return within(timeoutMs, operation, errorMessage);
  }

  /** `onError` hears of a failure before the caller does. */
  protected async reportingErrors<T>(job: () => Promise<T>): Promise<T> {
    try {
      return await job();
    } catch (reason) {
      const error = toError(reason);
      this.config.onError?.(error);
      throw error;
    }
  }

  protected openConnection(open: () => Promise<OpenedDevice>): Promise<DeviceInfo> {
    return this.reportingErrors(async () => {
      const { timesDestroyed } = this;
      const opened = await this.openInTime(open());
      if (timesDestroyed !== this.timesDestroyed) {
        await opened.release();
        throw new Error('设备未连接');
      }
      this.removeDataListener();
      this.removeDisconnectListener();
      this.clearQueue();
      opened.take();
      return this.commitConnection(opened.info);
    });
  }

  /** What opens after its caller was told of the time limit is closed again. */
  private async openInTime(opening: Promise<OpenedDevice>): Promise<OpenedDevice> {
    try {
      return await this.withTimeout(opening, this.config.timeout.connect, '连接设备超时');
    } catch (error) {
      void opening.then((late) => late.release()).catch(() => {});
      throw error;
    }
  }

  private commitConnection(info: DeviceInfo): DeviceInfo {
    this.deviceInfo = info;
    this.lastDeviceInfo = { vendorId: info.vendorId, productId: info.productId };
    this.connection = { info };
    this.isConnected = true;
    this.reconnectAttempts = 0;
    this.protocol = getDeviceProtocol(info);
    this.dataLength = getDataLength(info);
    this.setupDataListener();
    this.setupDisconnectListener();
    this.config.onConnect?.(info);
    return info;
  }

  disconnect(disableAutoReconnect = true): Promise<void> {
    this.disconnecting ??= this.reportingErrors(() => this.endConnection(disableAutoReconnect))
      .finally(() => {
        this.disconnecting = undefined;
      });
    return this.disconnecting;
  }

  private async endConnection(disableAutoReconnect: boolean) {
    if (!this.isDeviceValid()) return;
    if (disableAutoReconnect) this.clearReconnectTimer();
    this.removeDataListener();
    this.removeDisconnectListener();
    this.clearQueue();
    await this.closeDevice();
    const info = this.deviceInfo;
    this.deviceInfo = undefined;
    this.connection = undefined;
    this.isConnected = false;
    this.protocol = this.config.defaultProtocol;
    if (info) this.config.onDisconnect?.(info);
  }

  async destroy(): Promise<void> {
    this.timesDestroyed++;
    this.removeDataListener();
    this.removeDisconnectListener();
    this.clearReconnectTimer();
    await this.disconnect(true);
  }

  async sendData(data: ReportData, reportId = COMMAND_REPORT_ID, priority: Priority = 'high'): Promise<void> {
    const body = this.preprocessSendData(data, reportId);
    await (this.config.enableQueue ? this.queueSend(reportId, body, priority) : this.directSend(reportId, body));
  }

  protected preprocessSendData(data: ReportData, _reportId: number): ReportData {
    return data instanceof ArrayBuffer || ArrayBuffer.isView(data) ? data : Uint8Array.from(data);
  }

  /** For a transport that learns that its device is gone. */
  protected handleDeviceDisconnect(): void {
    this.isConnected = false;
    this.connection = undefined;
    this.clearQueue();
    this.removeDataListener();
    if (this.config.reconnect.enabled && !this.isReconnecting) this.attemptReconnect();
  }

  protected attemptReconnect(): void {
    const { lastDeviceInfo, config: { reconnect } } = this;
    if (!reconnect.enabled || !lastDeviceInfo) return;
    this.isReconnecting = true;
    const timer = setTimeout(async () => {
      reconnect.onReconnecting?.(++this.reconnectAttempts, reconnect.maxAttempts);
      const connected = await this.connectToAuthorizedDevice(lastDeviceInfo).then(() => true, () => false);
      const isStopped = this.reconnectTimer !== timer;
      if (isStopped) return;
      if (!connected && this.reconnectAttempts < reconnect.maxAttempts) return this.attemptReconnect();
      this.clearReconnectTimer();
      if (connected) reconnect.onReconnectSuccess?.();
      else reconnect.onReconnectFailed?.();
    }, reconnect.delay);
    this.reconnectTimer = timer;
  }

  protected clearReconnectTimer(): void {
    clearTimeout(this.reconnectTimer);
    this.reconnectTimer = undefined;
    this.isReconnecting = false;
    this.reconnectAttempts = 0;
  }

  async manualReconnect(): Promise<void> {
    if (!this.lastDeviceInfo) throw new Error('没有设备信息可用于重连');
    this.clearReconnectTimer();
    await this.connectToAuthorizedDevice(this.lastDeviceInfo);
  }

  getDeviceInfo() {
    return this.deviceInfo;
  }

  getConnection() {
    return this.connection;
  }

  getConnectionStatus() {
    return this.isConnected && this.isDeviceValid();
  }

  getProtocol(): CommandTable {
    if (!this.protocol) throw new Error('协议配置未初始化，请先连接设备');
    return this.protocol;
  }

  getDataLength() {
    return this.dataLength;
  }

  getReconnectStatus() {
    const { isReconnecting, reconnectAttempts: attempts } = this;
    return { isReconnecting, attempts, maxAttempts: this.config.reconnect.maxAttempts };
  }
}
