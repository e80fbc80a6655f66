import type { HidDeviceEntry, Priority } from '@shared/channels';
import type { Remove } from '@shared/bridge';
import { matchesFilter } from '@shared/hidFilter';
import {
  COMMAND_REPORT_ID,
  expectedResponse,
  repeatsRequest,
  standardUsage,
  standardUsagePage,
} from '@shared/protocol';
import { BaseHIDDevice, type OpenedDevice } from './BaseHIDDevice';
import { requireHidBridge } from './hostBridge';
import * as hotPlug from './hostHotPlug';
import type { ConnectRequest, DeviceInfo, ReportData, ResponseFilter } from './IHIDDevice';

const COMMANDS = { usagePage: standardUsagePage.STANDARD, usage: standardUsage.STANDARD };

/** The other interfaces of a keyboard (typing, sync) never answer a command. */
const preferCommands = (entries: HidDeviceEntry[]) =>
  entries.find((entry) => matchesFilter(entry, COMMANDS)) ?? entries[0];

const toBytes = (data: ReportData) =>
  ArrayBuffer.isView(data) ? new Uint8Array(data.buffer, data.byteOffset, data.byteLength) : new Uint8Array(data);

const viewOf = (report: readonly number[]) => new DataView(new Uint8Array(report).buffer);

/** A device whose handle the host owns; it is known by the platform's path of its interface. */
export class HostHIDAdapter extends BaseHIDDevice {
  private readonly bridge = requireHidBridge();
  private devicePath?: string;
  private dataCleanup?: Remove;
  private disconnectCleanup?: Remove;

  protected isDeviceValid() {
    return this.devicePath !== undefined;
  }

  connect(): Promise<DeviceInfo> {
    return this.openConnection(async () => {
      const { filters } = this.config;
      const listed = await this.bridge.listDevices();
      if (!listed.length) throw new Error('未找到任何设备');
      const target = listed.find((entry) => !filters?.length || filters.some((filter) => matchesFilter(entry, filter)));
      if (!target) throw new Error('未找到匹配的设备');
      return this.openPath(target.path);
    });
  }

  connectToAuthorizedDevice(request: ConnectRequest = {}): Promise<DeviceInfo> {
    return this.openConnection(async () => {
      const target = await this.findOpened(request) ?? await this.findListed(request);
      return this.openPath(target.path);
    });
  }

  private async findOpened({ vendorId, productId, path }: ConnectRequest) {
    const opened = await this.bridge.getOpenedDevices();
    return preferCommands(
      opened.filter((entry) => matchesFilter(entry, { vendorId, productId }) && (!path || entry.path === path)),
    );
  }

  private async findListed({ vendorId, productId, path }: ConnectRequest) {
    const listed = await this.bridge.listDevices(vendorId && productId ? { vendorId, productId } : undefined);
    if (!listed.length) throw new Error('没有可用的设备');
    return listed.find((entry) => path && entry.path === path) ?? preferCommands(listed);
  }

  /** The host counts one reference for each opening, also when the path is open already. */
  private async openPath(wanted: string): Promise<OpenedDevice> {
    if (!wanted) throw new Error('设备路径不可用');
    const { path, deviceInfo } = await this.bridge.openDevice(wanted);
    const { vendorId, productId, product: productName, usagePage, usage, collections } = deviceInfo;
    return {
      info: { vendorId, productId, productName, opened: true, path, usagePage, usage, collections },
      take: () => {
        if (this.devicePath) void this.bridge.closeDevice(this.devicePath).catch(() => {});
        this.devicePath = path;
      },
      release: () => this.bridge.closeDevice(path),
    };
  }

  protected async closeDevice() {
    const path = this.devicePath;
    if (!path) return;
    console.info('[HostHIDAdapter] before close device', path);
    // The host has forgotten the interface all the same: it can only be opened anew.
    await this.bridge.closeDevice(path)
      .catch((error) => console.warn('[HostHIDAdapter] close device failed', path, error));
    console.info('[HostHIDAdapter] after close device', path);
    this.devicePath = undefined;
  }

  protected override preprocessSendData(data: ReportData, reportId: number): number[] {
    return [reportId, ...toBytes(data)];
  }

  protected directSend(_reportId: number, data: ReportData): Promise<void> {
    return this.reportingErrors(async () => {
      if (!this.devicePath) throw new Error('设备未连接');
      const writing = this.bridge.write(this.devicePath, [...toBytes(data)]);
      await this.withTimeout(writing, this.config.timeout.send, '发送数据超时');
    });
  }

  /** Skips this object's queue: the host's own queue for the path orders it and finds the answer. */
  async sendDataAndWaitResponse(
    data: ReportData,
    reportId = COMMAND_REPORT_ID,
    timeoutMs = 5000,
    responseFilter?: ResponseFilter,
    priority: Priority = 'high',
  ): Promise<number[]> {
    if (!this.devicePath) throw new Error('设备未连接');
    const report = this.preprocessSendData(data, reportId);
    const expected = expectedResponse(report.slice(1));
    const answer = await this.bridge.writeAndWaitResponse(this.devicePath, report, expected, timeoutMs, priority);
    const whole = repeatsRequest(answer, expected, 0) ? [reportId, ...answer] : answer;
    if (responseFilter && !responseFilter(viewOf(whole))) throw new Error('响应数据不匹配');
    return whole;
  }

  protected setupDataListener() {
    this.dataCleanup = this.bridge.onData(({ path, data }) => {
      if (path === this.devicePath) this.config.onDataReceived?.(viewOf(data));
    });
  }

  protected removeDataListener() {
    this.dataCleanup?.();
    this.dataCleanup = undefined;
  }

  protected setupDisconnectListener() {
    this.disconnectCleanup = this.bridge.onDisconnect(({ path, deviceInfo }) => {
      if (path !== this.devicePath) return;
      this.devicePath = undefined;
      this.handleDeviceDisconnect();
      this.removeDisconnectListener();
      this.config.onDisconnect?.(deviceInfo);
    });
  }

  protected removeDisconnectListener() {
    this.disconnectCleanup?.();
    this.disconnectCleanup = undefined;
  }

  static readonly initDeviceChangeMonitoring = hotPlug.initDeviceChangeMonitoring;
  static readonly onDeviceConnect = hotPlug.onDeviceConnect;
  static readonly onDeviceDisconnect = hotPlug.onDeviceDisconnect;
  static readonly removeDeviceConnectListener = hotPlug.removeDeviceConnectListener;
  static readonly removeDeviceDisconnectListener = hotPlug.removeDeviceDisconnectListener;
  static readonly checkAndStopMonitoring = hotPlug.checkAndStopMonitoring;
  static readonly cleanupAllListeners = hotPlug.cleanupAllListeners;

  /** The host asks nobody for permission: every interface counts as authorised. */
  static async getAuthorizedDevices(): Promise<DeviceInfo[]> {
    const entries = await requireHidBridge().listDevices();
    return entries.map(({ vendorId, productId, product: productName, path, usagePage, usage }) => ({
      vendorId,
      productId,
      productName,
      path,
      usagePage,
      usage,
    }));
  }
}
