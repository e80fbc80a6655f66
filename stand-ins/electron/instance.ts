import { createHash } from 'node:crypto';
import { rmSync } from 'node:fs';
import { connect, createServer, type Server, type Socket } from 'node:net';
import os from 'node:os';
import path from 'node:path';

export interface SecondStart {
  argv: string[];
  folder: string;
}

/** Which process owns a data folder: the first one listens on a local socket that later ones find taken. */
export interface Instance {
  first: boolean;
  /** A later process tells the first one that it was started; resolves once that has heard it. */
  announce(start: SecondStart): Promise<void>;
  release(): void;
}

export async function claimInstance(folder: string, onSecond: (start: SecondStart) => void): Promise<Instance> {
  const address = socketAddress(folder);
  const server = createServer((socket) => hear(socket, onSecond));
  if (await listen(server, address)) return owner(server);
  const first = await reach(address);
  if (first) return later(first);
  // Left behind by a process that was killed.
  rmSync(address, { force: true });
  if (await listen(server, address)) return owner(server);
  throw new Error(`The data folder ${folder} is in use by another process.`);
}

/** Systems cut the names of sockets at about 100 bytes. */
function socketAddress(folder: string): string {
  const short = createHash('sha256').update(folder).digest('hex').slice(0, 16);
  if (process.platform === 'win32') return `\\\\.\\pipe\\lumivane-${short}`;
  const inside = path.join(folder, 'instance.sock');
  return Buffer.byteLength(inside) < 100 ? inside : path.join(os.tmpdir(), `lumivane-${short}.sock`);
}

const owner = (server: Server): Instance => ({
  first: true,
  announce: () => Promise.resolve(),
  release: () => void server.close(),
});

const later = (first: Socket): Instance => ({
  first: false,
  announce: (start) => new Promise((resolve) => {
    first.on('close', () => resolve()).on('error', () => resolve()).resume();
    first.end(JSON.stringify(start));
  }),
  release: () => void first.destroy(),
});

function hear(socket: Socket, onSecond: (start: SecondStart) => void) {
  let text = '';
  socket.setEncoding('utf8').on('data', (part) => (text += part)).on('error', () => {});
  socket.on('end', () => {
    if (text) onSecond(JSON.parse(text) as SecondStart);
  });
}

function listen(server: Server, address: string): Promise<boolean> {
  return new Promise((resolve, reject) => {
    const refused = (error: NodeJS.ErrnoException) => (error.code === 'EADDRINUSE' ? resolve(false) : reject(error));
    server.once('error', refused).listen(address, () => {
      server.off('error', refused);
      resolve(true);
    });
  });
}

function reach(address: string): Promise<Socket | null> {
  return new Promise((resolve) => {
    const socket = connect(address, () => resolve(socket));
    socket.once('error', () => resolve(null));
  });
}
