import type { HidInterface } from './interfaces';
import type { VirtualKeyboard } from './keyboard';
import type { KeyboardRack } from './rack';

interface Filter {
  vendorId?: number;
  productId?: number;
  usagePage?: number;
  usage?: number;
}

export interface BrowserHidOptions {
  /** Keyboards that the page was allowed to use before. */
  granted?: boolean;
  /** What the person does in the browser's picker: takes a keyboard, or none. The first one unless given. */
  pick?: (keyboards: VirtualKeyboard[]) => VirtualKeyboard | undefined;
}

/** Browsers show no page what is typed. */
const isShown = ({ role }: HidInterface) => role !== 'typing';

/** One interface of a keyboard as a page sees it. The report id stands apart from the report. */
class BrowserHidDevice extends EventTarget {
  readonly vendorId: number;
  readonly productId: number;
  readonly productName: string;
  readonly collections: readonly { usagePage: number; usage: number }[];
  private closeLine: (() => void) | null = null;

  /** Several usages of one interface come as one device. */
  constructor(
    readonly keyboard: VirtualKeyboard,
    readonly path: string,
    private readonly lines: readonly HidInterface[],
  ) {
    super();
    this.vendorId = keyboard.usb.vendorId;
    this.productId = keyboard.usb.productId;
    this.productName = keyboard.name;
    this.collections = lines.map(({ usagePage, usage }) => ({ usagePage, usage }));
  }

  get opened(): boolean {
    return this.closeLine !== null;
  }

  async open(): Promise<void> {
    if (this.opened) throw new DOMException('The device is already open.', 'InvalidStateError');
    if (!this.keyboard.plugged) throw new DOMException('Failed to open the device.', 'NotAllowedError');
    this.closeLine = this.keyboard.open(this.lines[0]!.role, {
      data: (report) => this.dispatchEvent(Object.assign(new Event('inputreport'), {
        device: this,
        reportId: report[0],
        data: new DataView(report.slice(1).buffer),
      })),
      lost: () => {
        this.closeLine = null;
      },
    });
  }

  async close(): Promise<void> {
    this.closeLine?.();
    this.closeLine = null;
  }

  async sendReport(reportId: number, data: BufferSource): Promise<void> {
    if (!this.opened) throw new DOMException('The device must be opened first.', 'InvalidStateError');
    const body = data instanceof ArrayBuffer
      ? new Uint8Array(data)
      : new Uint8Array(data.buffer as ArrayBuffer, data.byteOffset, data.byteLength);
    await this.keyboard.write(this.lines[0]!.role, [reportId, ...body], false);
  }
}

/** Takes the place of `navigator.hid` in a page. */
export class BrowserHid extends EventTarget {
  private devices: BrowserHidDevice[] = [];
  private readonly granted = new Set<VirtualKeyboard>();

  constructor(private readonly rack: KeyboardRack, private readonly options: BrowserHidOptions = {}) {
    super();
    if (options.granted) rack.keyboards.forEach((keyboard) => this.granted.add(keyboard));
    rack.onPlug((keyboard, plugged) => {
      if (!this.granted.has(keyboard)) return;
      const type = plugged ? 'connect' : 'disconnect';
      for (const device of this.devicesOf(keyboard)) this.dispatchEvent(Object.assign(new Event(type), { device }));
      if (!plugged) this.devices = this.devices.filter((device) => device.keyboard !== keyboard);
    });
  }

  async getDevices(): Promise<BrowserHidDevice[]> {
    return this.rack.keyboards.filter((one) => one.plugged && this.granted.has(one)).flatMap((one) =>
      this.devicesOf(one)
    );
  }

  /** Every interface of the keyboard that was picked, as browsers give them. */
  async requestDevice({ filters }: { filters: Filter[] }): Promise<BrowserHidDevice[]> {
    const fits = (device: BrowserHidDevice) =>
      filters.length === 0 || filters.some((filter) => matches(device, filter));
    const offered = this.rack.keyboards.filter((one) => one.plugged && this.devicesOf(one).some(fits));
    const picked = this.options.pick ? this.options.pick(offered) : offered[0];
    if (!picked) return [];
    this.granted.add(picked);
    return this.devicesOf(picked).filter(fits);
  }

  /** A page gets the same object for the same interface every time, until it is plugged in again. */
  private devicesOf(keyboard: VirtualKeyboard): BrowserHidDevice[] {
    const lines = keyboard.interfaces.filter(isShown);
    return [...new Set(lines.map(({ role }) => keyboard.path(role)))].map((path) => {
      const known = this.devices.find((device) => device.keyboard === keyboard && device.path === path);
      if (known) return known;
      const device = new BrowserHidDevice(keyboard, path, lines.filter(({ role }) => keyboard.path(role) === path));
      this.devices.push(device);
      return device;
    });
  }
}

function matches({ vendorId, productId, collections }: BrowserHidDevice, filter: Filter): boolean {
  const fits = (wanted: number | undefined, actual: number) => wanted === undefined || wanted === actual;
  return fits(filter.vendorId, vendorId) && fits(filter.productId, productId)
    && collections.some(({ usagePage, usage }) => fits(filter.usagePage, usagePage) && fits(filter.usage, usage));
}
