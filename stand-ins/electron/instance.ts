import { createHash } from 'node:crypto';
import { openSync, rmSync } from 'node:fs';
import { connect, createServer, type Server, type Socket } from 'node:net';
import os from 'node:os';
import path from 'node:path';

export interface SecondStart {
  argv: string[];
  folder: string;
  /** Where the started program lies: another place means another version. */
  program: string;
  /** Where its page would have started. */
  route?: string;
}

/** Which process owns a data folder: the first one listens on a local socket that later ones find taken. */
export interface Instance {
  first: boolean;
  /** Where the first one's page is; empty while a window shows it. */
  page?: string;
  release(): void;
}

/** The first one's whole answer when it ends to make room; its socket then stays open until it has ended. */
const LEAVING = 'leaving';

/**
 * `onSecond` hears of every later start, and answers where the page is. The later one is then not the first; after
 * `false` it waits and takes this one's place.
 */
export async function claimInstance(
  folder: string,
  start: SecondStart,
  onSecond: (start: SecondStart) => string | false,
): Promise<Instance> {
  const address = socketAddress(folder);
  for (let tries = 0; tries < 3; tries++) {
    const server = createServer({ allowHalfOpen: true }, (socket) => hear(socket, onSecond));
    if (await listen(server, address)) return { first: true, release: () => void server.close() };
    const first = await reach(address);
    const page = first && await tell(first, start);
    // Left behind by a process that was killed.
    if (page === null) rmSync(address, { force: true });
    else if (page !== LEAVING) return { first: false, page, release: () => {} };
  }
  throw new Error(`The data folder ${folder} is in use by another process.`);
}

/**
 * Systems cut the names of sockets at about 100 bytes. It must not lie where others could take its name, so a longer
 * one is reached through the open folder; where that is impossible, the temporary folder is the user's own.
 */
function socketAddress(folder: string): string {
  const short = createHash('sha256').update(folder).digest('hex').slice(0, 16);
  if (process.platform === 'win32') return `\\\\.\\pipe\\lumivane-${short}`;
  const name = 'instance.sock';
  const inside = path.join(folder, name);
  if (Buffer.byteLength(inside) < 100) return inside;
  if (process.platform === 'linux') return `/proc/self/fd/${openSync(folder, 'r')}/${name}`;
  return path.join(os.tmpdir(), `lumivane-${short}.sock`);
}

/** Tells the first process of this start; its answer is complete when its side of the socket has closed. */
function tell(first: Socket, start: SecondStart): Promise<string> {
  return new Promise((resolve) => {
    let answer = '';
    first.setEncoding('utf8').on('data', (part) => (answer += part));
    first.on('close', () => resolve(answer)).on('error', () => {});
    first.end(JSON.stringify(start));
  });
}

function hear(socket: Socket, onSecond: (start: SecondStart) => string | false) {
  let text = '';
  socket.setEncoding('utf8').on('data', (part) => (text += part)).on('error', () => {});
  socket.on('end', () => {
    const start = readStart(text);
    const page = start ? onSecond(start) : '';
    if (page === false) socket.write(LEAVING);
    else socket.end(page);
  });
}

/** Anything may come through a socket. */
function readStart(text: string): SecondStart | null {
  try {
    const start = JSON.parse(text) as Partial<SecondStart> | null;
    return Array.isArray(start?.argv) && typeof start.program === 'string' ? (start as SecondStart) : null;
  } catch {
    return null;
  }
}

function listen(server: Server, address: string): Promise<boolean> {
  return new Promise((resolve, reject) => {
    const refused = (error: NodeJS.ErrnoException) => (error.code === 'EADDRINUSE' ? resolve(false) : reject(error));
    server.once('error', refused).listen(address, () => {
      server.off('error', refused).on('error', () => {});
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
