import { randomBytes, timingSafeEqual } from 'node:crypto';
import { EventEmitter } from 'node:events';
import { readFile } from 'node:fs/promises';
import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import path from 'node:path';
import type { Duplex } from 'node:stream';
import { WebSocketServer, type WebSocket } from 'ws';

/** What a window shows: the folder of its page and the script that runs before the page's own. */
export interface PageSource {
  folder: string;
  file: string;
  bridgeScript: string | null;
}

const contentTypes: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.webp': 'image/webp',
  '.woff2': 'font/woff2',
  '.wasm': 'application/wasm',
  '.mp3': 'audio/mpeg',
  '.mp4': 'video/mp4',
};

/** Shown until the window is signed in: empty and dark, so that the start does not flash. */
const emptyPage = '<!doctype html><title>Lumivane</title><style>html{background:#121316}</style>';

/**
 * Serves the page and its bridge on the loopback interface. The bridge can start programs, so both ask for the secret
 * of this run, and the bridge also for a page that came from here. Emits "page" for each page that connects.
 */
export class PageServer extends EventEmitter<{ page: [socket: WebSocket, windowId: number, origin: string] }> {
  readonly secret = randomBytes(24).toString('base64url');
  /** Finds what a window shows; 0 asks for the first window there is. */
  sourceOf: (windowId: number) => PageSource | null = () => null;
  /** Has the last word on each HTML file; `host` is the server's name as the browser has it. */
  adapt: (html: string, file: string, host: string) => string = (html) => html;
  private readonly server: Server = createServer((request, response) => {
    this.answer(request, response).catch(() => response.writeHead(400).end());
  });
  private readonly sockets = new WebSocketServer({ noServer: true, perMessageDeflate: false, maxPayload: 256 * 2 ** 20 });

  constructor() {
    super();
    this.server.on('upgrade', (request, socket, head) => this.upgrade(request, socket, head));
  }

  /** 0 takes any free port. */
  async listen(port: number): Promise<void> {
    await new Promise<void>((resolve, reject) => {
      this.server.once('error', reject).listen(port, '127.0.0.1', () => resolve());
    });
  }

  get port(): number {
    return (this.server.address() as AddressInfo).port;
  }

  /** Cookies do not know ports, so each run that shares a browser needs a name of its own. */
  get cookie(): { name: string; value: string } {
    return { name: `lumivane-${this.port}`, value: this.secret };
  }

  close(): void {
    for (const socket of this.sockets.clients) socket.terminate();
    this.server.close();
    this.server.closeAllConnections();
  }

  private async answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const { pathname, searchParams } = new URL(request.url ?? '/', 'http://localhost');
    if (pathname === '/boot') return void response.setHeader('content-type', contentTypes['.html']).end(emptyPage);
    if (pathname === '/enter' && this.isSecret(searchParams.get('key'))) {
      const { name, value } = this.cookie;
      response.writeHead(302, { location: '/', 'set-cookie': `${name}=${value}; HttpOnly; SameSite=Strict; Path=/` });
      return void response.end();
    }
    if (!this.isSignedIn(request)) {
      response.writeHead(403, { 'content-type': 'text/plain; charset=utf-8' });
      return void response.end('This page opens only with the address that the program printed at its start.');
    }
    const [, id, file] = /^(?:\/window\/(\d+))?\/(.*)$/.exec(decodeURIComponent(pathname)) ?? [];
    const body = await this.read(Number(id ?? 0), file ?? '', request.headers.host ?? '').catch(() => null);
    if (!body) return void response.writeHead(404).end();
    const lasting = file?.startsWith('assets/');
    response.writeHead(200, {
      'content-type': body.type,
      'cache-control': lasting ? 'max-age=31536000, immutable' : 'no-store',
      'x-content-type-options': 'nosniff',
    });
    response.end(body.data);
  }

  private async read(windowId: number, name: string, host: string): Promise<{ type: string; data: Buffer | string } | null> {
    const source = this.sourceOf(windowId);
    if (!source) return null;
    if (name === 'bridge.js') {
      return source.bridgeScript ? { type: contentTypes['.js']!, data: await readFile(source.bridgeScript) } : null;
    }
    const file = path.join(source.folder, name || source.file);
    if (!file.startsWith(source.folder + path.sep)) return null;
    const data = await readFile(file);
    const type = contentTypes[path.extname(file)] ?? 'application/octet-stream';
    if (path.extname(file) !== '.html') return { type, data };
    // A frame inside the page gets no bridge.
    const isPage = !name || name === source.file;
    return { type, data: this.adapt(isPage ? withBridge(data.toString(), windowId) : data.toString(), name, host) };
  }

  private upgrade(request: IncomingMessage, socket: Duplex, head: Buffer): void {
    const { origin, host } = request.headers;
    const { pathname, searchParams } = new URL(request.url ?? '/', 'http://localhost');
    if (pathname !== '/bridge' || origin !== `http://${host}` || !this.isSignedIn(request)) {
      socket.end('HTTP/1.1 403 Forbidden\r\nConnection: close\r\n\r\n');
      return;
    }
    this.sockets.handleUpgrade(request, socket, head, (client) => {
      this.emit('page', client, Number(searchParams.get('window')), origin);
    });
  }

  private isSignedIn(request: IncomingMessage): boolean {
    const { name } = this.cookie;
    const cookies = (request.headers.cookie ?? '').split('; ');
    return cookies.some((cookie) => cookie.startsWith(`${name}=`) && this.isSecret(cookie.slice(name.length + 1)));
  }

  private isSecret(text: string | null): boolean {
    const given = Buffer.from(text ?? '');
    const secret = Buffer.from(this.secret);
    return given.length === secret.length && timingSafeEqual(given, secret);
  }
}

/** The bridge script stands before every other script, as Electron runs it. */
function withBridge(html: string, windowId: number): string {
  return html.replace(/<head[^>]*>/, (head) => `${head}<script src="bridge.js" data-window="${windowId}"></script>`);
}
