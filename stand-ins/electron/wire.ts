/**
 * Messages between host and page. They copy values as Electron does: missing values, typed arrays, dates and the like
 * arrive as what they were, functions are refused. Byte arrays travel as raw bytes behind the text.
 */

export type Message =
  | { kind: 'invoke'; id: number; channel: string; args: unknown[] }
  | { kind: 'answer'; id: number; value: unknown }
  | { kind: 'failure'; id: number; text: string }
  | { kind: 'send'; channel: string; args: unknown[] }
  | { kind: 'page'; event: PageEvent };

/** What a browser window would notice by itself. */
export type PageEvent =
  | { name: 'shown' | 'stayed' | 'bar-pulled' | 'bar-double-clicked' }
  | { name: 'open' | 'navigate'; url: string }
  | { name: 'unload'; refused: boolean }
  | { name: 'key'; input: KeyInput };

/**
 * A key press with the field names of Electron's `before-input-event`; `tellShortcut` fills it in
 * and `WebContents` emits it unchanged.
 */
export interface KeyInput {
  type: 'keyDown';
  key: string;
  code: string;
  isAutoRepeat: boolean;
  control: boolean;
  shift: boolean;
  alt: boolean;
  meta: boolean;
}

/** Below this length a list of bytes is quicker as text. */
const LONG_LIST = 128;
/**
 * A record with this key stands for something JSON cannot say: `10n` travels as
 * `{"$":["bigint","10"]}`.
 */
const MARK = '$';

/**
 * The names travel in the message, so both ends must know the same ones.
 */
const arrayTypes = {
  Uint8Array,
  Int8Array,
  Uint8ClampedArray,
  Uint16Array,
  Int16Array,
  Uint32Array,
  Int32Array,
  Float32Array,
  Float64Array,
  BigInt64Array,
  BigUint64Array,
  DataView,
};
type ArrayType = keyof typeof arrayTypes;

/** Most messages ask and answer a keyboard, and are what JSON can say: their way should take no time. */
function isPlain(value: unknown): boolean {
  if (typeof value === 'string' || typeof value === 'boolean' || value === null) return true;
  if (typeof value === 'number') return Number.isFinite(value) && !Object.is(value, -0);
  if (typeof value !== 'object') return false;
  if (Array.isArray(value)) {
    // Counting by index also meets the holes of a sparse array, which read as undefined and so are
    // not plain.
    for (let at = 0; at < value.length; at++) if (!isPlain(value[at])) return false;
    // A long list takes the slower way even if its items are plain, because `flatten` has to see
    // whether it is made of bytes.
    return value.length < LONG_LIST;
  }
  // Dates, maps, typed arrays and instances of classes end here; `JSON.stringify` would lose their
  // type.
  if (Object.getPrototypeOf(value) !== Object.prototype) return false;
  for (const key in value) if (key === MARK || !isPlain((value as Record<string, unknown>)[key])) return false;
  return true;
}

/**
 * Gives text when no raw bytes are needed, otherwise a binary frame: the length of the JSON as
 * four big-endian bytes, the JSON, then the chunks without separators. With 30 bytes of JSON and a
 * chunk of 200, the frame has 234 bytes and the chunk starts at 34.
 */
export function pack(message: Message): string | Uint8Array<ArrayBuffer> {
  if (isPlain(message)) return JSON.stringify(message);
  const chunks: Uint8Array[] = [];
  // This has to come before the frame is measured, since `flatten` fills `chunks` on its way.
  const text = JSON.stringify(flatten(message, chunks));
  if (chunks.length === 0) return text;
  const head = new TextEncoder().encode(text);
  const frame = new Uint8Array(chunks.reduce((length, chunk) => length + chunk.length, 4 + head.length));
  new DataView(frame.buffer).setUint32(0, head.length);
  frame.set(head, 4);
  let at = 4 + head.length;
  for (const chunk of chunks) {
    frame.set(chunk, at);
    at += chunk.length;
  }
  return frame;
}

export function unpack(frame: string | Uint8Array): Message {
  if (typeof frame === 'string') {
    const message = JSON.parse(frame) as Message;
    // Without a quoted mark in the text there is nothing to restore, and the walk is spared. A
    // plain string "$" also starts the walk, which leaves it as it is. Text frames have no chunks,
    // so nothing asks for bytes.
    return frame.includes(`"${MARK}"`) ? restore(message, () => new Uint8Array()) as Message : message;
  }
  // The frame may be a view into a larger buffer, so its own offset counts.
  const length = new DataView(frame.buffer, frame.byteOffset).getUint32(0);
  const head = new TextDecoder().decode(frame.subarray(4, 4 + length));
  let at = 4 + length;
  // The copy gives every chunk a buffer of its own, which `restoreMarked` relies on when it takes
  // `.buffer`. The frame must therefore be a plain `Uint8Array`: `slice` on Node's `Buffer` shares
  // memory instead.
  const next = (size: number) => frame.slice(at, at += size);
  return restore(JSON.parse(head), next) as Message;
}

const marked = (type: string, value?: unknown) => ({ [MARK]: [type, value] });

function flatten(value: unknown, chunks: Uint8Array[]): unknown {
  switch (typeof value) {
    case 'string':
    case 'boolean':
      return value;
    case 'number':
      // JSON would turn NaN and the infinities into null and -0 into 0. A template string also
      // drops the sign of -0, hence its own case.
      return Number.isFinite(value) && !Object.is(value, -0)
        ? value
        : marked('number', Object.is(value, -0) ? '-0' : `${value}`);
    case 'undefined':
      return marked('undefined');
    case 'bigint':
      return marked('bigint', `${value}`);
    case 'object':
      return value === null ? null : flattenObject(value, chunks);
    default:
      // Functions and symbols arrive here; the error leaves `pack` before any frame exists.
      throw new Error('An object could not be cloned.');
  }
}

function flattenObject(value: object, chunks: Uint8Array[]): unknown {
  const inner = (item: unknown) => flatten(item, chunks);
  if (Array.isArray(value)) {
    if (!isLongByteList(value)) return Array.from(value, inner);
    // Chunks carry no names: `restore` must meet the marks in the order in which they are pushed
    // here.
    chunks.push(Uint8Array.from(value));
    return marked('list', value.length);
  }
  if (ArrayBuffer.isView(value)) {
    // Only the viewed part travels, not the whole buffer behind it.
    chunks.push(new Uint8Array(value.buffer, value.byteOffset, value.byteLength).slice());
    return marked(arrayTypeOf(value), value.byteLength);
  }
  if (value instanceof ArrayBuffer) {
    chunks.push(new Uint8Array(value.slice(0)));
    return marked('ArrayBuffer', value.byteLength);
  }
  if (value instanceof Date) return marked('Date', value.getTime());
  // A map iterates as pairs, so keys and values are both flattened.
  if (value instanceof Map) return marked('Map', Array.from(value, inner));
  if (value instanceof Set) return marked('Set', Array.from(value, inner));
  if (value instanceof Error) return marked('Error', [value.name, value.message]);
  const entries = Object.entries(value).map(([key, item]) => [key, inner(item)] as const);
  // A record that has the mark as a key of its own is wrapped as entries, or `restore` would
  // misread it: `{ $: ['undefined'] }` becomes `{"$":["object",[["$",["undefined"]]]]}`.
  return MARK in value ? marked('object', entries) : Object.fromEntries(entries);
}

function isLongByteList(list: unknown[]): list is number[] {
  if (list.length < LONG_LIST) return false;
  // The mask rejects 256 (gives 0), -1 (gives 255) and 0.5 (gives 0). It would let -0 pass, which
  // a byte cannot hold.
  return list.every((item) => typeof item === 'number' && (item & 255) === item && !Object.is(item, -0));
}

function arrayTypeOf(value: ArrayBufferView): ArrayType {
  // `[object Float32Array]` is cut to `Float32Array`. Node's `Buffer` reports `Uint8Array`, and a
  // view of an unlisted type arrives as its bare bytes.
  const type = Object.prototype.toString.call(value).slice(8, -1);
  return type in arrayTypes ? (type as ArrayType) : 'Uint8Array';
}

type NextBytes = (size: number) => Uint8Array;

/**
 * Rebuilds values depth first and in place, so the parsed JSON must belong to the caller alone.
 * Each mark with bytes takes its share through `next`, which moves on; skipping or reordering one
 * would shift those that follow.
 */
function restore(value: unknown, next: NextBytes): unknown {
  if (typeof value !== 'object' || value === null) return value;
  if (Array.isArray(value)) {
    for (let i = 0; i < value.length; i++) value[i] = restore(value[i], next);
    return value;
  }
  const record = value as Record<string, unknown>;
  if (MARK in record) return restoreMarked(...(record[MARK] as [string, unknown]), next);
  for (const key in record) record[key] = restore(record[key], next);
  return record;
}

function restoreMarked(type: string, value: unknown, next: NextBytes): unknown {
  // Called just by the cases whose content may hold further marks.
  const list = () => restore(value, next) as never[];
  switch (type) {
    case 'undefined':
      return undefined;
    case 'number':
      return Number(value);
    case 'bigint':
      return BigInt(value as string);
    case 'list':
      return Array.from(next(value as number));
    case 'ArrayBuffer':
      return next(value as number).buffer;
    case 'Date':
      return new Date(value as number);
    case 'Map':
      return new Map(list());
    case 'Set':
      return new Set(list());
    case 'Error':
      return restoreError(value as [string, string]);
    case 'object':
      return Object.fromEntries(list());
    default:
      // The constructor reads the whole buffer, so eight bytes marked `Float32Array` give two
      // numbers.
      return new (arrayTypes[type as ArrayType] as Uint8ArrayConstructor)(next(value as number).buffer as ArrayBuffer);
  }
}

function restoreError([name, message]: [string, string]): Error {
  // A `TypeError` arrives as a plain `Error` with that name, so `instanceof TypeError` fails; the
  // stack is that of this side.
  const error = new Error(message);
  error.name = name;
  return error;
}
