/*
 * Carries calls and messages between the page and the host over one WebSocket, opened as soon as
 * the module loads. Messages posted before it is open wait in a list and go out in order. Each
 * invoke gets a number and waits in a map until the answer or failure with that number settles it.
 * Events from the host go to the listeners of their channel, and when the socket closes, the calls
 * still waiting are rejected.
 */
import { type Message, type PageEvent, pack, unpack } from '../wire';

type Listener = (event: { channel: string }, ...args: unknown[]) => void;
type SendMessage = Extract<Message, { kind: 'send' }>;

/** The host closes with this code when the page was opened once more. */
const REPLACED = 4001;

/** Beside the page: its address holds the key that opens the bridge. */
const address = new URL('bridge', location.href.replace(/^http/, 'ws').replace(/#.*/, ''));

/** The page's end of the bridge: one socket for each load of the page. */
class Connection {
  private readonly socket = new WebSocket(address);
  private readonly waiting = new Map<number, { resolve: (value: unknown) => void; reject: (error: Error) => void }>();
  private readonly listeners = new Map<string, Listener[]>();
  private early: Message[] | null = [];
  private lastId = 0;

  constructor() {
    // Binary data then comes as an ArrayBuffer, which can be unpacked at once; a Blob would have
    // to be awaited.
    this.socket.binaryType = 'arraybuffer';
    this.socket.onopen = () => {
      const early = this.early ?? [];
      // This must come before the loop: otherwise post would put each message back into the list
      // being walked, and the loop would not end.
      this.early = null;
      for (const message of early) this.post(message);
    };
    this.socket.onmessage = ({ data }: MessageEvent<string | ArrayBuffer>) => {
      this.receive(unpack(typeof data === 'string' ? data : new Uint8Array(data)));
    };
    this.socket.onclose = ({ code }) => this.end(code);
  }

  invoke(channel: string, args: unknown[]): Promise<unknown> {
    const id = ++this.lastId;
    return new Promise((resolve, reject) => {
      this.post({ kind: 'invoke', id, channel, args });
      // Stored after posting, so a message that cannot be packed rejects the promise and leaves no
      // entry. The answer cannot come earlier, since it arrives in a later turn of the event loop.
      this.waiting.set(id, { resolve, reject });
    });
  }

  send(channel: string, args: unknown[]): void {
    this.post({ kind: 'send', channel, args });
  }

  tell(event: PageEvent): void {
    this.post({ kind: 'page', event });
  }

  on(channel: string, listener: Listener): void {
    // A new array each time, so that a listener added or removed during an event does not disturb
    // the loop that is calling them.
    this.listeners.set(channel, [...(this.listeners.get(channel) ?? []), listener]);
  }

  off(channel: string, listener: Listener): void {
    const listeners = this.listeners.get(channel) ?? [];
    // A listener added twice loses only its latest entry; for an unknown one the index is -1 and
    // nothing is removed.
    const at = listeners.lastIndexOf(listener);
    this.listeners.set(channel, listeners.filter((_, index) => index !== at));
  }

  private post(message: Message): void {
    if (this.early) this.early.push(message);
    else this.socket.send(pack(message));
  }

  private receive(message: Message): void {
    if (message.kind === 'send') this.hear(message);
    if (message.kind !== 'answer' && message.kind !== 'failure') return;
    const request = this.waiting.get(message.id);
    this.waiting.delete(message.id);
    if (message.kind === 'answer') request?.resolve(message.value);
    else request?.reject(new Error(message.text));
  }

  private hear({ channel, args }: SendMessage): void {
    for (const listener of this.listeners.get(channel) ?? []) {
      try {
        listener({ channel }, ...args);
      } catch (error) {
        // One listener's fault must not keep the event from the others.
        reportError(error);
      }
    }
  }

  private end(code: number): void {
    for (const { reject } of this.waiting.values()) reject(new Error('The program has ended.'));
    this.waiting.clear();
    // After other codes the page's content stays as it is.
    if (code !== REPLACED) return;
    document.body.textContent = 'Lumivane was opened in another tab. Reload this page to go on here.';
    Object.assign(document.body.style, { display: 'grid', placeItems: 'center', height: '100vh' });
  }
}

export const connection = new Connection();
