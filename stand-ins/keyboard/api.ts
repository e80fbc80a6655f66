import type { DesktopControl } from '../desktop';
import type { Fault } from './faults';
import { fromHex, toHex } from './hex';
import type { PlugInOptions, VirtualKeyboard } from './keyboard';
import type { KeyboardRack } from './rack';
import { boardView, firmwareView, lightView, liveFrames, momentView, summary } from './views';

interface ApiCall {
  method: string;
  url: URL;
  body: Body;
}

/** Whatever JSON object came with a call; each action checks what it needs of it. */
type Body = Record<string, unknown>;

export class NotFound extends Error {}

/**
 * Milliseconds that a key stays down when the call gives no `ms`.
 */
const HELD_FOR = 50;

/** Bytes are written in hex where they name a command, as in "1d". */
const readByte = (value: unknown) => typeof value === 'string' ? fromHex(value)[0] : value as number | undefined;

function number(body: Body, name: string): number {
  const value = body[name];
  if (typeof value !== 'number' || !Number.isFinite(value)) throw new Error(`"${name}" must be a number`);
  return value;
}

function readArea(keyboard: VirtualKeyboard, command = '') {
  // The command is hex without a prefix, so "12" reads area 0x12. An empty one parses to NaN.
  const bytes = keyboard.memory.area(parseInt(command, 16));
  if (!bytes) throw new NotFound(`No area "${command}"`);
  return { bytes: toHex(bytes) };
}

function sendReport(keyboard: VirtualKeyboard, { page, usage, hex }: Body): void {
  // Compared strictly, so both must come as JSON numbers: 65415 finds page 0xff87, the string
  // "ff87" finds nothing.
  const found = keyboard.interfaces.find((one) => one.usagePage === page && one.usage === usage);
  if (!found) throw new Error(`No interface with page ${page} and usage ${usage}`);
  keyboard.send(found.role, Uint8Array.from(fromHex(String(hex))));
}

/** With `hold` the key stays at its depth, and depth 0 lets it go. */
async function press(keyboard: VirtualKeyboard, body: Body): Promise<void> {
  const slot = number(body, 'slot');
  // Each slot takes 3 bytes of the table, and a first byte of 0 counts as no key: slot 2 is looked
  // up at byte 6. A slot past the end gives undefined and is refused as well.
  if (!keyboard.board.table[slot * 3]) throw new Error(`No key in slot ${slot}`);
  // A missing depth is passed on as undefined and not as 0, since 0 would let the key go.
  keyboard.hold(slot, body.depth === undefined ? undefined : number(body, 'depth'));
  if (body.hold) return;
  await new Promise((resolve) => {
    setTimeout(resolve, body.ms === undefined ? HELD_FOR : number(body, 'ms'));
  });
  keyboard.hold(slot, 0);
}

/** Without slots all keys, one after another. */
const stroke = (keyboard: VirtualKeyboard, { slots, ...body }: Body) => keyboard.stroke({
  slots: Array.isArray(slots) ? slots.map((slot) => number({ slot }, 'slot')) : undefined,
  ...Object.fromEntries(
    ['ms', 'apart', 'times'].filter((name) => name in body).map((name) => [name, number(body, name)]),
  ),
});

type Action = (keyboard: VirtualKeyboard, body: Body, rest: string | undefined, query: URLSearchParams) => unknown;

const ACTIONS: Readonly<Record<string, Action | undefined>> = {
  'POST unplug': (keyboard) => keyboard.unplug(),
  'POST plug': (keyboard, body) => keyboard.plug({ newPath: body.newPath === true }),
  'GET areas': (keyboard, _body, area) => readArea(keyboard, area),
  'PUT areas': (keyboard, body, area = '') => keyboard.change(parseInt(area, 16), fromHex(String(body.bytes)), {
    offset: body.offset === undefined ? 0 : number(body, 'offset'),
    report: body.report === true,
  }),
  'GET firmware': firmwareView,
  'GET log': (keyboard, _body, _rest, query) => keyboard.wire.log(Number(query.get('since') ?? 0)),
  'GET violations': (keyboard) => keyboard.violations,
  'POST faults': (keyboard, body) =>
    keyboard.faults.add({
      ...body as unknown as Fault,
      command: readByte(body.command),
      result: readByte(body.result),
    }),
  'DELETE faults': (keyboard) => keyboard.faults.clear(),
  'POST reports': sendReport,
  'POST press': press,
  'POST stroke': stroke,
  'GET light': lightView,
  'GET board': boardView,
  'GET now': momentView,
};

function callDesktop(desktop: DesktopControl, { method, body }: ApiCall): unknown {
  if (method === 'GET') return desktop.state();
  if (method === 'POST') return desktop.act(body);
  throw new NotFound(`No call ${method} /desktop`);
}

/** Answers one call, with a list that grows when it is asked for frames. Throws `NotFound`, or any other error when the caller's data is at fault. */
export function callApi(rack: KeyboardRack, desktop: DesktopControl, call: ApiCall): unknown {
  const { method, url, body } = call;
  // The leading slash makes the first piece empty: "/keyboards/0/areas/12" gives root "keyboards",
  // id "0", name "areas" and rest "12".
  const [, root, id, name, rest] = url.pathname.split('/');
  if (root === 'desktop') return callDesktop(desktop, call);
  if (root === 'frames' && method === 'GET') return liveFrames(rack.keyboards);
  // Other methods without an id fall through: `Number(undefined)` is NaN, no keyboard is found,
  // and the call ends in `NotFound`.
  if (root === 'keyboards' && id === undefined) {
    if (method === 'GET') return rack.keyboards.map(summary);
    if (method === 'POST') return summary(rack.plugIn(body as unknown as PlugInOptions));
  }
  // The id is the keyboard's place in the rack, counted from 0.
  const keyboard = root === 'keyboards' ? rack.keyboards[Number(id)] : undefined;
  const action = ACTIONS[`${method} ${name}`];
  if (!keyboard || !action) throw new NotFound(`No call ${method} ${url.pathname}`);
  return action(keyboard, body, rest, url.searchParams);
}
