/*
 * Connects to a keyboard through the browser, picked by the user or granted earlier, and exchanges
 * reports with it. Both ways of connecting end in `openDevice`, which takes a share in the
 * page-wide device object and hands the base class the means to keep it or give it back. Writes go
 * through the inherited queue to `directSend`, while reports that come in reach both the data
 * callback and the requests that are waiting for an answer. `device` is the state that the methods
 * share: it is set when a connection is taken over and emptied on closing or loss.
 */
import type { Priority } from '@shared/channels';
import { COMMAND_REPORT_ID, standardUsage, standardUsagePage } from '@shared/protocol';
import { BaseHIDDevice, type OpenedDevice } from './BaseHIDDevice';
import {
  type BrowserHidDevice,
  hasCollection,
  type HidConnectionEvent,
  type HidInputEvent,
  holdOpen,
  letGo,
  requireBrowserHid,
} from './browserHid';
import * as hotPlug from './browserHotPlug';
import type { ConnectRequest, DeviceInfo, ReportData, ResponseFilter } from './IHIDDevice';

/**
 * Puts the id in front of the body, where the browser keeps it apart: id 6 with 63 bytes becomes
 * 64 bytes with the body from index 1. The offset and length of the view are passed on, since its
 * buffer may hold more than this report.
 */
function wholeReport({ reportId, data }: HidInputEvent): DataView {
  const report = new Uint8Array(data.byteLength + 1);
  report[0] = reportId;
  report.set(new Uint8Array(data.buffer, data.byteOffset, data.byteLength), 1);
  return new DataView(report.buffer);
}

/**
 * A criterion that is missing or 0 lets any device through, and the usage is compared only when
 * page and usage are both given.
 */
function matches(device: BrowserHidDevice, { vendorId, productId, usagePage, usage }: ConnectRequest) {
  return (!vendorId || device.vendorId === vendorId)
    && (!productId || device.productId === productId)
    && (!usagePage || !usage || hasCollection(device, usagePage, usage));
}

/** The other interfaces of a keyboard (sync, media keys) never answer a command. */
const preferCommands = (devices: BrowserHidDevice[]) =>
  devices.find((device) => hasCollection(device, standardUsagePage.STANDARD, standardUsage.STANDARD)) ?? devices[0];

async function findGranted(request?: ConnectRequest): Promise<BrowserHidDevice> {
  // A given object is taken as it is, without comparing the other criteria.
  if (request?.deviceObject) return request.deviceObject;
  const granted = await requireBrowserHid().getDevices();
  if (!granted.length) throw new Error('没有已授权的设备，请先调用 connect() 方法');
  const matching = granted.filter((device) => matches(device, request ?? {}));
  if (!matching.length) throw new Error('未找到匹配的已授权设备');
  // The index counts among the matching devices, not the granted ones: with three matches 2 is the
  // last, and 3 is refused.
  const index = request?.deviceIndex;
  if (index === undefined) return preferCommands(matching);
  if (index >= matching.length) throw new Error(`设备索引 ${index} 超出范围（共 ${matching.length} 个匹配设备）`);
  return matching[index];
}

/** A device behind the browser's own HID facility. */
export class WebHIDDevice extends BaseHIDDevice {
  private device?: BrowserHidDevice;
  /**
   * Holds the function that was registered, because removal works only with the same one.
   */
  private readonly eventListeners = new Map<'inputreport', (event: HidInputEvent) => void>();
  private globalDisconnectListener?: (event: HidConnectionEvent) => void;

  protected isDeviceValid() {
    return this.device !== undefined;
  }

  connect(): Promise<DeviceInfo> {
    return this.openConnection(async () => {
      const { filters = [] } = this.config;
      const picked = await requireBrowserHid().requestDevice({ filters });
      if (!picked.length) throw new Error('未选择任何设备');
      // One choice of the user can bring several interfaces of the same keyboard.
      return this.openDevice(preferCommands(picked));
    });
  }

  connectToAuthorizedDevice(request?: ConnectRequest): Promise<DeviceInfo> {
    return this.openConnection(async () => {
      requireBrowserHid();
      return this.openDevice(await findGranted(request));
    });
  }

  /**
   * The share in the device is taken before this object adopts it, so a connection that is not
   * wanted any more can be released without touching the current one.
   */
  private async openDevice(device: BrowserHidDevice): Promise<OpenedDevice> {
    await holdOpen(device);
    return {
      info: hotPlug.describe(device),
      take: () => {
        // The new share was taken before the old one is given up here. If both are the same
        // device, its count goes from 1 to 2 and back to 1, and it stays open.
        if (this.device) void letGo(this.device).catch(() => {});
        this.device = device;
      },
      release: () => letGo(device),
    };
  }

  protected async closeDevice() {
    if (this.device) await letGo(this.device);
    this.device = undefined;
  }

  private requireOpen(): BrowserHidDevice {
    if (!this.device) throw new Error('设备未连接');
    // Read at each use, as a device can be closed while its object is still kept here.
    if (!this.device.opened) throw new Error('设备未打开');
    return this.device;
  }

  protected directSend(reportId: number, data: ReportData): Promise<void> {
    return this.reportingErrors(async () => {
      // Checked when the report's turn comes, since the device may have gone while the report
      // waited in the queue.
      const sending = this.requireOpen().sendReport(reportId, data as Uint8Array<ArrayBuffer>);
      await this.withTimeout(sending, this.config.timeout.send, '发送数据超时');
    });
  }

  /** The write takes its turn in the queue; the wait for the answer does not, so several can be open at once. */
  async sendDataAndWaitResponse(
    data: ReportData,
    reportId = COMMAND_REPORT_ID,
    timeoutMs = 5000,
    responseFilter?: ResponseFilter,
    priority: Priority = 'high',
  ): Promise<number[]> {
    const device = this.requireOpen();
    let hear!: (event: HidInputEvent) => void;
    const answer = new Promise<number[]>((resolve) => {
      hear = (event) => {
        const report = wholeReport(event);
        if (!responseFilter || responseFilter(report)) resolve([...new Uint8Array(report.buffer)]);
      };
    });
    // Listening starts before the write, because the answer can arrive before the write is
    // reported as finished.
    device.addEventListener('inputreport', hear);
    // `withdraw` looks for this very object, so it is kept for the end of the request.
    const body = this.preprocessSendData(data, reportId);
    // A finished write settles nothing by itself but leads on to the answer; a failed one ends the
    // wait at once instead of using up the time limit.
    const sent = this.sendData(body, reportId, priority).then(() => answer);
    return this.withTimeout(Promise.race([answer, sent]), timeoutMs, `等待响应超时 (${timeoutMs}ms)`).finally(() => {
      device.removeEventListener('inputreport', hear);
      // After a timeout this takes a report that still waits out of the queue. Once it has been
      // written, nothing is found and nothing happens.
      this.withdraw(body);
    });
  }

  protected setupDataListener() {
    const hear = (event: HidInputEvent) => this.config.onDataReceived?.(wholeReport(event));
    this.eventListeners.set('inputreport', hear);
    this.device?.addEventListener('inputreport', hear);
  }

  protected removeDataListener() {
    const hear = this.eventListeners.get('inputreport');
    if (!this.device || !hear) return;
    this.device.removeEventListener('inputreport', hear);
    this.eventListeners.delete('inputreport');
  }

  /** Without reconnection nobody watches for the loss of this device. */
  protected setupDisconnectListener() {
    if (!this.config.reconnect.enabled) return;
    this.globalDisconnectListener = ({ device }) => {
      // The browser reports the loss of any granted device here, also of those that others use.
      if (device !== this.device) return;
      // Comes before `device` is emptied, as without a device `removeDataListener` returns early
      // and would leave the listener in place.
      this.removeDataListener();
      void letGo(device).catch(() => {});
      this.device = undefined;
      this.handleDeviceDisconnect();
      const info = this.getDeviceInfo();
      if (info) this.config.onDisconnect?.(info);
    };
    requireBrowserHid().addEventListener('disconnect', this.globalDisconnectListener);
  }

  protected removeDisconnectListener() {
    if (!this.globalDisconnectListener) return;
    requireBrowserHid().removeEventListener('disconnect', this.globalDisconnectListener);
    this.globalDisconnectListener = undefined;
  }

  getDevice() {
    return this.device;
  }

  /**
   * The hot-plug functions hang on the class, so that callers can use them without an instance,
   * through whichever transport class they have.
   */
  static readonly onDeviceConnect = hotPlug.onDeviceConnect;
  static readonly onDeviceDisconnect = hotPlug.onDeviceDisconnect;
  static readonly removeDeviceConnectListener = hotPlug.removeDeviceConnectListener;
  static readonly removeDeviceDisconnectListener = hotPlug.removeDeviceDisconnectListener;
  static readonly cleanupAllListeners = hotPlug.cleanupAllListeners;

  /** The same with the platform's own objects, to connect exactly one of them. */
  static async getAuthorizedDeviceObjects(): Promise<(DeviceInfo & { deviceObject: BrowserHidDevice })[]> {
    const granted = await requireBrowserHid().getDevices();
    return granted.map((deviceObject) => ({ ...hotPlug.describe(deviceObject), deviceObject }));
  }

  static async getAuthorizedDevices(): Promise<DeviceInfo[]> {
    return (await requireBrowserHid().getDevices()).map(hotPlug.describe);
  }
}
