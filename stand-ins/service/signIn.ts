import { randomBytes } from 'node:crypto';
import type { IncomingMessage } from 'node:http';
import type { Duplex } from 'node:stream';
import { WebSocketServer, type WebSocket } from 'ws';

interface Attempt {
  sessionId: string;
  sockets: Set<WebSocket>;
  /** Said while nobody listened. */
  waiting: object | null;
}

/** Attempts to sign in: each code on a screen has a `state`, and the screen that shows it waits on a socket. */
export class SignIn {
  private readonly attempts = new Map<string, Attempt>();
  private readonly server = new WebSocketServer({ noServer: true, perMessageDeflate: false });

  /** `signedIn` gives a new access token. */
  constructor(private readonly signedIn: (sessionId: string, userId: string) => string) {}

  begin(sessionId: string): string {
    const state = randomBytes(12).toString('hex');
    this.attempts.set(state, { sessionId, sockets: new Set(), waiting: null });
    return state;
  }

  /** Somebody scanned the code. Without a `state` it is the newest one. */
  scan(userId: string, state = this.newest()): void {
    const attempt = this.attempts.get(state);
    if (!attempt) return;
    this.tell({ type: 'login_success', accessToken: this.signedIn(attempt.sessionId, userId), state }, state);
  }

  tell(message: object, state = this.newest()): void {
    const attempt = this.attempts.get(state);
    if (!attempt) return;
    if (attempt.sockets.size) { for (const socket of attempt.sockets) socket.send(JSON.stringify(message)); }
    else attempt.waiting = message;
  }

  connect(request: IncomingMessage, socket: Duplex, head: Buffer, state: string): void {
    const attempt = this.attempts.get(state);
    if (!attempt) return void socket.end('HTTP/1.1 404 Not Found\r\nConnection: close\r\n\r\n');
    this.server.handleUpgrade(request, socket, head, (client) => {
      attempt.sockets.add(client);
      client.on('error', () => {});
      client.on('close', () => attempt.sockets.delete(client));
      client.on('message', (data) => {
        if (String(data) === 'ping') client.send('{"type":"pong"}');
      });
      if (attempt.waiting) client.send(JSON.stringify(attempt.waiting));
      attempt.waiting = null;
    });
  }

  /** 0 breaks the connections off. */
  closeSockets(code: number): void {
    for (const client of this.server.clients) {
      if (code) client.close(code);
      else client.terminate();
    }
  }

  private newest = () => [...this.attempts.keys()].at(-1) ?? '';
}
