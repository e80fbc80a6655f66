import { randomBytes, timingSafeEqual } from 'node:crypto';
import { EventEmitter } from 'node:events';
import { readFile } from 'node:fs/promises';
import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import path from 'node:path';
import type { Duplex } from 'node:stream';
import { WebSocketServer, type WebSocket } from 'ws';
import { screenPicture } from './system';

/** What a window shows: the folder of its page and the script that runs before the page's own. */
export interface PageSource {
  folder: string;
  file: string;
  bridgeScript: string | null;
}

interface Place {
  isSignedIn: boolean;
  windowId: number;
  name: string;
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

/** A page names its own rules; a worker obeys only those that come with its script. */
const workerPolicy = "default-src 'self'; script-src 'self' 'wasm-unsafe-eval'";

/** No other site may frame the page, embed its files or learn its address. */
const closedToOthers = {
  'x-frame-options': 'SAMEORIGIN',
  'cross-origin-resource-policy': 'same-origin',
  'referrer-policy': 'same-origin',
  'x-content-type-options': 'nosniff',
};

/** Shown until the window has its page: empty and dark, so that the start does not flash. */
const emptyPage = '<!doctype html><title>Lumivane</title><style>html{background:#121316}</style>';

/**
 * Serves the page and its bridge on the loopback interface. The bridge can start programs, so the page's address holds
 * a key of this run. A cookie would go to every server of this machine, and a browser may refuse to store one. The
 * built `assets` need no key: they are the same for everybody, and a browser keeps them from run to run.
 * Emits "page" with the page's address for each page that connects.
 */
export class PageServer extends EventEmitter<{ page: [socket: WebSocket, windowId: number, address: string] }> {
  private readonly key = randomBytes(24).toString('base64url');
  /** Finds what a window shows; 0 asks for the first window there is. */
  sourceOf: (windowId: number) => PageSource | null = () => null;
  /** Has the last word on each HTML file; `host` is the server's name as the browser has it. */
  adapt: (html: string, file: string, host: string) => string = (html) => html;
  private readonly server: Server = createServer((request, response) => {
    this.answer(request, response).catch(() => {
      if (response.headersSent) response.destroy();
      else response.writeHead(400).end();
    });
  });
  private readonly sockets = new WebSocketServer({
    noServer: true,
    perMessageDeflate: false,
    maxPayload: 256 * 2 ** 20,
  });

  constructor() {
    super();
    this.server.on('upgrade', (request, socket, head) => this.upgrade(request, socket, head));
    // Without a listener, a connection that cannot be taken would end the process.
    this.server.on('error', () => {});
  }

  /** 0 takes any free port. */
  async listen(port: number): Promise<void> {
    await new Promise<void>((resolve, reject) => {
      this.server.once('error', reject).listen(port, '127.0.0.1', () => {
        this.server.off('error', reject);
        resolve();
      });
    });
  }

  get port(): number {
    return (this.server.address() as AddressInfo).port;
  }

  /** Where a window's page is; whoever knows it is let in. */
  pathOf(windowId = 0): string {
    return windowId ? `/${this.key}/window/${windowId}/` : `/${this.key}/`;
  }

  close(): void {
    for (const socket of this.sockets.clients) socket.terminate();
    this.server.close();
    this.server.closeAllConnections();
  }

  private async answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    for (const [name, value] of Object.entries(closedToOthers)) response.setHeader(name, value);
    const { isSignedIn, windowId, name: asked } = this.locate(request);
    const name = decodeURIComponent(asked);
    if (name === 'boot') return void response.setHeader('content-type', contentTypes['.html']!).end(emptyPage);
    const lasting = name.startsWith('assets/') && !name.includes('..');
    if (!isSignedIn && !lasting) {
      response.writeHead(403, { 'content-type': 'text/plain; charset=utf-8' });
      return void response.end('This page opens only with the address that the program printed at its start.');
    }
    const body = await this.read(windowId, name, request.headers.host ?? '').catch(() => null);
    if (!body) return void response.writeHead(404).end();
    response.writeHead(200, {
      'content-type': body.type,
      'cache-control': lasting ? 'max-age=31536000, immutable' : 'no-store',
      ...(body.type === contentTypes['.html'] ? {} : { 'content-security-policy': workerPolicy }),
    });
    response.end(body.data);
  }

  private async read(
    windowId: number,
    name: string,
    host: string,
  ): Promise<{ type: string; data: Buffer | string } | null> {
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
    socket.on('error', () => {});
    const { origin, host } = request.headers;
    const { isSignedIn, windowId, name } = this.locate(request);
    if (!isSignedIn || name !== 'bridge' || origin !== `http://${host}`) {
      socket.end('HTTP/1.1 403 Forbidden\r\nConnection: close\r\n\r\n');
      return;
    }
    this.sockets.handleUpgrade(request, socket, head, (client) => {
      client.on('error', () => {});
      this.emit('page', client, windowId, origin + this.pathOf(windowId));
    });
  }

  /** Any text may stand in a request, so nothing here may throw. */
  private locate({ url = '/' }: IncomingMessage): Place {
    const [pathname = ''] = url.split('?', 1);
    const [, key, id = 0, name] = /^\/([^/]*)\/(?:window\/(\d+)\/)?(.*)$/.exec(pathname) ?? [];
    if (name !== undefined && this.isKey(key)) return { isSignedIn: true, windowId: Number(id), name };
    return { isSignedIn: false, windowId: 0, name: pathname.slice(1) };
  }

  private isKey(text = ''): boolean {
    const given = Buffer.from(text);
    const key = Buffer.from(this.key);
    return given.length === key.length && timingSafeEqual(given, key);
  }
}

/**
 * The bridge script stands before every other script, as Electron runs it. Where no picture of the screen is made up,
 * only the user can give one, as on Wayland.
 */
function withBridge(html: string, windowId: number): string {
  const session = screenPicture.current.isEmpty() ? 'wayland' : 'x11';
  const script = `<script src="bridge.js" data-session="${session}"></script>`;
  const page = html.replace(/<head[^>]*>/, (head) => head + script);
  return windowId ? page : page.replaceAll('"./assets/', '"/assets/');
}
