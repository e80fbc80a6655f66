import type { HidFilter, Priority } from '@shared/channels';
import type { CommandTable } from '@shared/protocol';
import type { BrowserHidDevice, HidCollection } from './browserHid';

/** A device as its transport reports it. */
export interface DeviceInfo {
  vendorId: number;
  productId: number;
  productName?: string;
  opened?: boolean;
  /** Host only: the platform's path of the interface. */
  path?: string;
  /** Host only: of the interface. */
  usagePage?: number;
  usage?: number;
  /** Of an opened device, and in the browser of every one. */
  collections?: readonly HidCollection[];
}

export interface ConnectRequest extends Partial<DeviceInfo> {
  /** Browser only: which one of several granted devices that match. */
  deviceIndex?: number;
  /** Browser only. */
  deviceObject?: BrowserHidDevice;
}

/**
 * One opened connection. Every opening makes a new one, also on the same path and the same device object,
 * so what belongs to a connection can be kept under it.
 */
export interface Connection {
  readonly info: DeviceInfo;
}

export type ReportData = readonly number[] | ArrayBuffer | ArrayBufferView<ArrayBuffer>;
export type ResponseFilter = (report: DataView) => boolean;

interface ReconnectOptions {
  enabled?: boolean;
  /** 0 counts as the default, as for `delay`. */
  maxAttempts?: number;
  delay?: number;
  onReconnecting?(reconnectAttempts: number, maxAttempts: number): void;
  onReconnectSuccess?(): void;
  onReconnectFailed?(): void;
}

/** In milliseconds. */
interface TimeoutOptions {
  /** The platform's device picker included. */
  connect?: number;
  send?: number;
}

export interface HIDDeviceOptions {
  filters?: readonly HidFilter[];
  defaultProtocol?: CommandTable;
  defaultDataLength?: number;
  reconnect?: ReconnectOptions;
  timeout?: TimeoutOptions;
  enableQueue?: boolean;
  /** Read by the device manager alone. */
  skipSyncCompanion?: boolean;
  onConnect?(info: DeviceInfo): void;
  onDisconnect?(info: DeviceInfo): void;
  /** Gets the whole report, its id first. */
  onDataReceived?(data: DataView): void;
  onError?(error: Error): void;
}

export interface IHIDDevice {
  connect(): Promise<DeviceInfo>;
  connectToAuthorizedDevice(request?: ConnectRequest): Promise<DeviceInfo>;
  disconnect(disableAutoReconnect?: boolean): Promise<void>;
  destroy(): Promise<void>;
  sendData(data: ReportData, reportId?: number, priority?: Priority): Promise<void>;
  /** Resolves with the report that answers, its id first. */
  sendDataAndWaitResponse(
    data: ReportData,
    reportId?: number,
    timeoutMs?: number,
    responseFilter?: ResponseFilter,
    priority?: Priority,
  ): Promise<number[]>;
  getProtocol(): CommandTable;
  getDataLength(): number;
  /** Still known after the device was lost, until a requested disconnect. */
  getDeviceInfo(): DeviceInfo | undefined;
  /** None while nothing is open. */
  getConnection(): Connection | undefined;
  getConnectionStatus(): boolean;
  setSuppressNormal(suppress: boolean): void;
  getQueueStatus(): { queueLength: number; isProcessing: boolean };
  getReconnectStatus(): { isReconnecting: boolean; attempts: number; maxAttempts: number };
  manualReconnect(): Promise<void>;
}
