/*
 * Follows one sign-in attempt over a WebSocket, stores the token that a successful login brings
 * and reports the rest to callbacks. `connect` opens a socket and `listen` ties its events to it;
 * `receive` handles the messages. The `socket` field decides whose events count: once it holds
 * another socket or null, the earlier one is ignored. A connection that closes may be tried again
 * after growing pauses, until `close` ends both the timers and the socket.
 */
import { isObject } from '@/lib/json';
import { accessToken } from './accessToken';
import { loginSocketAddress } from './addresses';
import { session } from './session';

type SocketStatus = 'disconnected' | 'connecting' | 'connected' | 'error';

export interface LoginMessage {
  type: string;
  message?: string;
}

interface SocketCallbacks {
  onOpen?(): void;
  onClose?(code: number): void;
  onError?(): void;
  onMessage?(message: LoginMessage): void;
  onStatusChange?(status: SocketStatus): void;
}

const PING_EVERY = 30_000;
const CLIENT_CLOSE = 1000;
/** Unsupported data, broken off, against the rules: trying again would not help. */
const REFUSALS = [1003, 1006, 1008];

/** Hears what becomes of one sign-in code, which `state` names. */
export class WeChatLoginWebSocket {
  private socket: WebSocket | null = null;
  private status: SocketStatus = 'disconnected';
  private pingTimer = 0;
  private reconnectTimer = 0;
  /**
   * Counts tries since a connection last opened; only an opening sets it back to 0.
   */
  private reconnectAttempts = 0;
  private readonly maxReconnectAttempts = 5;

  constructor(
    private readonly state: string,
    private readonly callbacks: SocketCallbacks,
    private readonly reconnectDelay = 3000,
  ) {}

  connect(): void {
    if (this.socket?.readyState === WebSocket.OPEN) return console.log('[WebSocket]', 'is open already');
    this.setStatus('connecting');
    // The constructor throws on an address it cannot use. No close event follows then, so nothing
    // is tried again.
    try {
      const socket = new WebSocket(
        `${loginSocketAddress()}/ucenter/wx/ws/login?state=${encodeURIComponent(this.state)}`,
      );
      this.socket = socket;
      this.listen(socket);
    } catch (error) {
      console.error('[WebSocket]', error);
      this.fail();
    }
  }

  send(message: unknown): void {
    if (this.socket?.readyState !== WebSocket.OPEN) {
      return console.warn('[WebSocket]', 'not open, nothing was sent:', this.socket?.readyState);
    }
    this.socket.send(typeof message === 'string' ? message : JSON.stringify(message));
  }

  close(): void {
    this.stopPing();
    this.stopReconnect();
    const { socket } = this;
    // Cleared before closing, so that the socket's own close event is ignored: `onClose` is not
    // called and no reconnect starts. The status is therefore set here.
    this.socket = null;
    socket?.close(CLIENT_CLOSE, 'Client close');
    this.setStatus('disconnected');
  }

  getStatus = () => this.status;

  /** What a socket says after it was given up is nobody's business. */
  private listen(socket: WebSocket): void {
    const heard = <E>(act: (event: E) => void) => (event: E) => {
      if (this.socket === socket) act(event);
    };
    socket.onopen = heard(() => {
      this.setStatus('connected');
      this.reconnectAttempts = 0;
      this.callbacks.onOpen?.();
      this.startPing();
    });
    socket.onmessage = heard(({ data }: MessageEvent) => void this.receive(socket, data));
    // The browser sends a close event after an error, so whether to reconnect is decided there.
    socket.onerror = heard(() => this.fail());
    socket.onclose = heard(({ code }: CloseEvent) => {
      this.setStatus('disconnected');
      this.stopPing();
      this.callbacks.onClose?.(code);
      // `onClose` may have called `close` or `connect`, hence the second look at the socket. A
      // normal closure (1000) is final, whichever side began it.
      if (this.socket !== socket || code === CLIENT_CLOSE || this.reconnectAttempts >= this.maxReconnectAttempts)
        return;
      if (REFUSALS.includes(code)) console.warn('[WebSocket]', 'refused by the service:', code);
      else this.scheduleReconnect();
    });
  }

  private async receive(socket: WebSocket, data: unknown): Promise<void> {
    try {
      const message: unknown = JSON.parse(String(data));
      if (!isObject(message)) return;
      // Taken out first, so that neither the log line nor the callback receives the token.
      const { accessToken: token, ...rest } = message;
      if (rest.type === 'pong') return;
      console.log('[WebSocket]', rest);
      // A message that names another attempt is dropped; one without a state is accepted.
      if (rest.state && rest.state !== this.state) return;
      const isSuccess = rest.type === 'login_success';
      const hasToken = typeof token === 'string' && !!token;
      if (isSuccess && hasToken) {
        // Whoever was signed in before gets no more answers.
        session.end();
        // Awaited before the callback, so that whoever hears of the success can already make calls
        // with the new token.
        await accessToken.write(token);
      }
      // The socket may have been given up while the token was being written.
      if (this.socket !== socket) return;
      // A success without a usable token would leave the user signed out, so it is reported as a
      // failure.
      this.callbacks.onMessage?.(isSuccess && !hasToken ? { type: 'login_failed' } : rest as unknown as LoginMessage);
    } catch (error) {
      // A text that is no JSON would stand in its error, with a token perhaps.
      console.error('[WebSocket]', 'a message was not understood:', (error as Error).name);
    }
  }

  private fail(): void {
    this.setStatus('error');
    this.callbacks.onError?.();
  }

  private setStatus(status: SocketStatus): void {
    // Callbacks hear of changes only, not of a status set twice.
    if (status === this.status) return;
    this.status = status;
    this.callbacks.onStatusChange?.(status);
  }

  private startPing(): void {
    // Keeps a single interval running, even when a reconnect opens a new socket.
    this.stopPing();
    this.pingTimer = window.setInterval(() => this.send('ping'), PING_EVERY);
  }

  private stopPing = () => clearInterval(this.pingTimer);

  private scheduleReconnect(): void {
    this.stopReconnect();
    // Raised before it is multiplied: with the default delay the five tries wait 3, 6, 9, 12 and
    // 15 seconds.
    this.reconnectAttempts++;
    this.reconnectTimer = window.setTimeout(() => this.connect(), this.reconnectDelay * this.reconnectAttempts);
  }

  private stopReconnect = () => clearTimeout(this.reconnectTimer);
}
