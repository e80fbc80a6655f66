/*
 * Plays a host's HID library on top of virtual keyboards: it lists their interfaces, opens one by
 * its path and tells listeners when a device comes or goes. Listing and opening share one promise
 * chain, so each waits until the job before it has settled. An opened handle sends its writes
 * straight to the keyboard, outside that chain, and passes incoming reports and the loss of the
 * device to its own listeners. Attach and detach listeners hear something only when `announce` is
 * called.
 */
import { HID_ACCESS_DENIED, type HidDeviceEntry } from '@shared/channels';
import type { HidFacility, HidHandle, UsbIds } from '../../src/main/hid/facility';
import type { Role } from './interfaces';
import type { VirtualKeyboard } from './keyboard';

const SLOW_LIST = 10_500;

const wait = (ms: number) =>
  new Promise((resolve) => {
    setTimeout(resolve, ms);
  });

const entriesOf = (keyboard: VirtualKeyboard): HidDeviceEntry[] =>
  keyboard.interfaces.map(({ role, usagePage, usage }, at) => ({
    path: keyboard.path(role),
    ...keyboard.usb,
    usagePage,
    usage,
    product: keyboard.options.behindReceiver ? '2.4G receiver' : keyboard.name,
    manufacturer: 'Lumivane',
    interface: at,
  }));

/** The keyboards as the host's HID library would show them. */
export class VirtualHid implements HidFacility {
  private readonly attached = new Set<(device: UsbIds) => void>();
  private readonly detached = new Set<(device: UsbIds) => void>();
  private last: Promise<unknown> = Promise.resolve();

  constructor(private readonly keyboards: readonly VirtualKeyboard[]) {}

  list = () => this.inTurn(() => this.makeList());
  open = (path: string) => this.inTurn(() => this.openPath(path));

  /** Like the real library it makes one list after another, and opens nothing meanwhile. */
  private inTurn<T>(job: () => Promise<T>): Promise<T> {
    const result = this.last.then(job);
    // The tail of the queue swallows a failure that the caller still gets from `result`. Without
    // the catch, one refused open would reject every later list and open.
    this.last = result.catch(() => {});
    return result;
  }

  private async makeList(): Promise<HidDeviceEntry[]> {
    const slow = this.keyboards.map(({ faults }) => faults.takeForList()).filter((fault) => fault !== undefined);
    // The slowest fault sets the delay: one with `ms` 30 beside one without `ms` makes 10,500 ms,
    // not the sum.
    if (slow.length > 0) await wait(Math.max(...slow.map(({ ms = SLOW_LIST }) => ms)));
    // Filtered after the wait, so the list shows the keyboards that are there when it ends, not
    // when it was asked for.
    return this.keyboards.filter(({ isShown }) => isShown).flatMap(entriesOf);
  }

  private async openPath(path: string): Promise<HidHandle> {
    await wait(0);
    for (const keyboard of this.keyboards) {
      const found = keyboard.plugged && keyboard.interfaces.find(({ role }) => keyboard.path(role) === path);
      if (found && keyboard.faults.noAccess)
        throw new Error(`${HID_ACCESS_DENIED}: cannot open ${path}: permission denied`);
      if (found) return openInterface(keyboard, found.role);
    }
    throw new Error(`cannot open device with path ${path}`);
  }

  onAttach(listener: (device: UsbIds) => void): () => void {
    this.attached.add(listener);
    return () => this.attached.delete(listener);
  }

  onDetach(listener: (device: UsbIds) => void): () => void {
    this.detached.add(listener);
    return () => this.detached.delete(listener);
  }

  /** Tells who listens that a keyboard came or went. */
  announce({ usb }: VirtualKeyboard, plugged: boolean): void {
    // Loops over a copy, so that a listener may add or remove listeners without changing who hears
    // this event.
    for (const listener of [...(plugged ? this.attached : this.detached)]) listener(usb);
  }
}

function openInterface(keyboard: VirtualKeyboard, role: Role): HidHandle {
  const onData: ((report: Uint8Array) => void)[] = [];
  const onError: ((error: Error) => void)[] = [];
  let isOpen = true;
  const close = keyboard.open(role, {
    data: (report) => onData.forEach((listener) => listener(report)),
    lost: () => onError.forEach((listener) => listener(new Error('could not read from HID device'))),
  });
  return {
    async write(report) {
      if (!isOpen) throw new Error('device has been closed');
      // The `true` holds this host to one request at a time; a write before the last answer is
      // noted as a violation.
      return keyboard.write(role, report, true);
    },
    async close() {
      isOpen = false;
      close();
    },
    onData: (listener) => {
      onData.push(listener);
    },
    onError: (listener) => {
      onError.push(listener);
    },
  };
}
