import type { HidDeviceEntry, HidFilter, Priority } from '@shared/channels';
import { matchesFilter } from '@shared/hidFilter';
import { within } from '@shared/promises';
import type { Send } from '../channels';
import { DeviceHandle, type ReportFilter } from './DeviceHandle';
import type { HidFacility, UsbIds } from './facility';

/** One bad device can hold up the list of all. */
const LIST_LIMIT = 10_000;
const WRITE_LIMIT = 5000;
const RESPONSE_TIMEOUT = 5000;
const CLOSE_LIMIT = 5000;
/** How the facility tells that the device went away; some versions append the system's reason. */
const READ_FAILED = 'could not read from HID device';

const normalizePriority = (priority: unknown): Priority => (priority === 'normal' ? 'normal' : 'high');

const inTime = <T>(limit: number, what: string, work: Promise<T>) =>
  within(limit, work, `${what} timeout after ${limit}ms`);

/** Owns every open HID interface of the host; the page and the light engine reach keyboards only through it. */
export class HIDService {
  private readonly devices = new Map<string, DeviceHandle>();
  /** The last opening or closing of each path; the next one waits for it. */
  private readonly steps = new Map<string, Promise<void>>();
  private readonly stopMonitoring: () => void;
  private lastList = Promise.resolve<HidDeviceEntry[]>([]);
  private nextList?: Promise<HidDeviceEntry[]>;
  /** How many requests keyboards have answered. Live light, which never ends, does not count. */
  answers = 0;

  constructor(private readonly facility: HidFacility, private readonly send: Send) {
    this.stopMonitoring = this.setupUSBMonitoring();
  }

  async listDevices(filter?: HidFilter): Promise<HidDeviceEntry[]> {
    console.log('[HIDService] listDevices start', filter);
    try {
      console.log(`[HIDService] enumerating within ${LIST_LIMIT}ms`, filter);
      const all = await this.enumerate();
      console.log('[HIDService] enumerated', all.length);
      const found = filter ? this.applyFilter(all, filter) : all;
      console.log('[HIDService] listDevices done', filter, found.length);
      return found;
    } catch (error) {
      console.error('Failed to list HID devices:', error);
      throw error;
    }
  }

  /** Every opening is matched by a closing; only the first one touches the device. */
  openDevice(path: string): Promise<{ path: string; deviceInfo: HidDeviceEntry }> {
    return this.inOrder(path, async () => {
      const opened = this.devices.get(path);
      if (opened) {
        opened.refCount += 1;
        console.log('[HIDService] openDevice reuses existing handle', path, opened.refCount);
      }
      const handle = opened ?? await this.openHandle(path);
      return { path, deviceInfo: handle.info };
    });
  }

  closeDevice(path: string): Promise<void> {
    return this.inOrder(path, async () => {
      console.log('[HIDService] closeDevice start', path);
      const handle = this.devices.get(path);
      if (!handle) {
        console.log('[HIDService] closeDevice skipped, handle not found', path);
        return;
      }
      handle.refCount -= 1;
      if (handle.refCount > 0) {
        console.log('[HIDService] closeDevice deferred (refcount)', path, handle.refCount);
        return;
      }
      await this.closeHandle(handle);
    });
  }

  /** `data` is the whole report, its id first; it is written as it stands. */
  async write(path: string, data: readonly number[], priority?: Priority): Promise<number> {
    try {
      return await this.opened(path).write(data, normalizePriority(priority), WRITE_LIMIT);
    } catch (error) {
      console.error('Failed to write to HID device:', error);
      throw error;
    }
  }

  async writeAndWaitResponse(
    path: string,
    data: readonly number[],
    filter: ReportFilter,
    timeout = RESPONSE_TIMEOUT,
    priority?: Priority,
  ): Promise<Uint8Array> {
    const handle = this.opened(path);
    const answer = await handle.writeAndWaitResponse(data, filter, timeout, normalizePriority(priority));
    if (priority !== 'normal') this.answers += 1;
    return answer;
  }

  getOpenedDevices(): HidDeviceEntry[] {
    return [...this.devices.values()].map((handle) => handle.info);
  }

  /** Closes every path whatever its count, also one that is being opened at this moment. */
  async closeAll(): Promise<void> {
    // All at once: a path that the next page opens while another one still closes is not closed again.
    await Promise.all(
      [...new Set([...this.devices.keys(), ...this.steps.keys()])].map((path) =>
        this.inOrder(path, async () => {
          const handle = this.devices.get(path);
          if (handle) await this.closeHandle(handle);
        }).catch((error) => console.error(`Error closing device ${path}:`, error))
      ),
    );
  }

  /** The end of the service, with its window. */
  dispose(): Promise<void> {
    this.stopMonitoring();
    return this.closeAll();
  }

  /**
   * The system makes one list after another, and opens nothing meanwhile. Whoever asks during one shares the next, so
   * nobody waits for more than two. Those who asked for a list go on before the next one begins.
   */
  private enumerate(): Promise<HidDeviceEntry[]> {
    return this.nextList ??= this.lastList = this.lastList.catch(() => {}).then(() => {
      this.nextList = undefined;
      return inTime(LIST_LIMIT, 'HID enumeration', this.facility.list());
    });
  }

  private applyFilter(all: HidDeviceEntry[], filter: HidFilter): HidDeviceEntry[] {
    console.log('[HIDService] before apply filters', filter, all.length);
    const kept = all.filter((entry) => matchesFilter(entry, filter));
    const shown = kept.map(({ path, vendorId, productId, usagePage, usage, product }) => ({
      path,
      vendorId,
      productId,
      usagePage,
      usage,
      product,
    }));
    console.log('[HIDService] after apply filters', filter, kept.length, shown);
    return kept;
  }

  private opened(path: string): DeviceHandle {
    const handle = this.devices.get(path);
    if (!handle) throw new Error(`Device not opened: ${path}`);
    return handle;
  }

  /** A path that closes and opens again at once must not get the handle that is just being closed. */
  private inOrder<T>(path: string, step: () => Promise<T>): Promise<T> {
    const turn = (this.steps.get(path) ?? Promise.resolve()).then(step);
    const ended = turn.then(() => {}, () => {}).then(() => {
      if (this.steps.get(path) === ended) this.steps.delete(path);
    });
    this.steps.set(path, ended);
    return turn;
  }

  private async openHandle(path: string): Promise<DeviceHandle> {
    try {
      const listed = (await this.enumerate()).filter((entry) => entry.path === path);
      if (!listed[0]) throw new Error(`无法找到路径为 ${path} 的设备信息`);
      const collections = listed.map(({ usagePage = 0, usage = 0 }) => ({ usagePage, usage }));
      const info = { ...listed[0], collections };
      const handle = new DeviceHandle(await this.facility.open(path), path, info);
      this.setupEventListeners(handle);
      this.devices.set(path, handle);
      return handle;
    } catch (error) {
      console.error('Failed to open HID device:', error);
      throw error;
    }
  }

  /** The handle is forgotten first, so that a failing close leaves nothing behind that a later open could reuse. */
  private async closeHandle(handle: DeviceHandle): Promise<void> {
    const { path } = handle;
    try {
      this.devices.delete(path);
      console.log('[HIDService] before reject pending operations', path);
      handle.rejectPendingOperations(new Error('Device closed'));
      console.log('[HIDService] after reject pending operations', path);
      console.log('[HIDService] before native device.close', path);
      await inTime(CLOSE_LIMIT, 'HID close', handle.device.close());
      console.log('[HIDService] after native device.close', path);
      console.log('[HIDService] closeDevice done', path);
    } catch (error) {
      console.error('Failed to close HID device:', error);
      throw error;
    }
  }

  private isOpen(handle: DeviceHandle): boolean {
    return this.devices.get(handle.path) === handle;
  }

  private setupEventListeners(handle: DeviceHandle): void {
    const { device, path } = handle;
    device.onData((report) => {
      if (this.isOpen(handle) && !handle.consume(report)) this.send('hid:data', { path, data: Array.from(report) });
    });
    device.onError((error) => {
      console.error(`HID device error (${path}):`, error);
      if (error.message.startsWith(READ_FAILED) && this.isOpen(handle)) this.handleDisconnect(handle);
    });
  }

  private handleDisconnect(handle: DeviceHandle): void {
    const { device, path, info } = handle;
    this.devices.delete(path);
    handle.rejectPendingOperations(new Error('Device disconnected'));
    this.inOrder(path, () => inTime(CLOSE_LIMIT, 'HID close', device.close())).catch(() => {});
    this.send('hid:disconnect', { path, deviceInfo: info });
  }

  private setupUSBMonitoring(): () => void {
    const removers = [
      this.facility.onAttach((device) => this.notifyDeviceChanged('attach', device)),
      this.facility.onDetach((device) => {
        console.log('USB device detached:', device.vendorId, device.productId);
        this.notifyDeviceChanged('detach', device);
      }),
    ];
    return () => removers.forEach((remove) => remove());
  }

  private notifyDeviceChanged(type: 'attach' | 'detach', { vendorId, productId }: UsbIds): void {
    this.send('hid:device-changed', { type, vendorId, productId });
  }
}
