import type { VirtualKeyboard } from '../../stand-ins/keyboard';
import { page } from './deviceLayer';

interface Part {
  path: string;
  command: number;
  from: number;
  to: number;
}

/** A byte that a hand has changed. */
export interface KnobTurn {
  part: Part;
  /** A part of a write was on its way to this byte when the page had not heard of it: nobody could have saved it. */
  wasMet: boolean;
  isHeard: boolean;
}

const underWay = new Set<Part>();
const turned = new Set<KnobTurn>();

const meets = (one: Part, other: Part) =>
  one.path === other.path && one.command === other.command && one.from < other.to && other.from < one.to;

/** How many requests the page has sent. */
const traffic = { requests: 0 };

/** Trouble that comes with the traffic comes in the same places however fast the machine is. */
export async function requestsSent(count: number, goesOn: () => boolean) {
  const last = traffic.requests + count;
  while (goesOn() && traffic.requests < last) {
    await new Promise((resolve) => {
      setImmediate(resolve);
    });
  }
}

/** Once for each page that is loaded. What was on its way from the last one has arrived. */
export function followBridge() {
  underWay.clear();
  const bridge = window.hidBridge!;
  const send = bridge.writeAndWaitResponse;
  bridge.writeAndWaitResponse = async (path, data, ...rest) => {
    const from = data[2] + 256 * data[3];
    const part = { path, command: data[1], from, to: from + data[4] };
    traffic.requests += 1;
    underWay.add(part);
    for (const change of turned) if (!change.isHeard && meets(part, change.part)) change.wasMet = true;
    return send(path, data, ...rest).finally(() => underWay.delete(part));
  };
}
followBridge();

/**
 * A hand changes a byte on the keyboard, which tells the page. The answer knows whether a write could still overwrite
 * it, since it was on its way already. To be called before the keyboard is opened for the first time.
 */
export function turnKnob(
  keyboard: VirtualKeyboard,
  read: number,
  write: number,
  at: number,
  byte: number,
  { deviceManager } = page.hid,
): KnobTurn {
  const part = { path: keyboard.path('command'), command: write, from: at, to: at + 1 };
  const change = { part, wasMet: [...underWay].some((sent) => meets(sent, part)), isHeard: false };
  turned.add(change);
  const stop = deviceManager.onDeviceData((id) => {
    if (id !== part.path) return;
    stop();
    turned.delete(change);
    change.isHeard = true;
  });
  keyboard.change(read, [byte], { offset: at, report: true });
  return change;
}
