import { once } from 'node:events';
import type { AddressInfo } from 'node:net';
import { WebSocketServer } from 'ws';
import { startApp } from '../harness';
import { median, type Report } from './report';

/** Browsers round their clock, so it is read once for many rounds. */
const ROUNDS = 50;
const TURNS = 20;

/** A question to the host and its answer, beside the same bytes on a socket that only sends them back. */
export default async function bridge(report: Report): Promise<void> {
  const echo = new WebSocketServer({ port: 0, host: '127.0.0.1', perMessageDeflate: false });
  await once(echo, 'listening');
  echo.on('connection', (socket) => socket.on('message', (data, binary) => socket.send(data, { binary })));
  const app = await startApp();
  // The program's own page allows no other socket.
  const empty = await app.context.newPage();
  try {
    const times = { ours: [] as number[], bare: [] as number[] };
    for (let turn = 0; turn < TURNS; turn++) {
      times.ours.push(await app.page.evaluate(askHost, ROUNDS));
      times.bare.push(await empty.evaluate(askSocket, [(echo.address() as AddressInfo).port, ROUNDS] as const));
    }
    report({
      what: 'bridge, question and answer',
      ours: median(times.ours),
      bare: median(times.bare),
      unit: 'ms',
      budget: 'at most 2 times',
    });
  } finally {
    await app.stop();
    echo.close();
  }
}

async function askHost(rounds: number): Promise<number> {
  const start = performance.now();
  for (let i = 0; i < rounds; i++) await window.windowBridge!.isMaximized();
  return (performance.now() - start) / rounds;
}

async function askSocket([port, rounds]: readonly [number, number]): Promise<number> {
  const socket = new WebSocket(`ws://127.0.0.1:${port}`);
  await new Promise((resolve) => (socket.onopen = resolve));
  const start = performance.now();
  for (let i = 0; i < rounds; i++) {
    await new Promise((resolve) => {
      socket.onmessage = resolve;
      socket.send('{"kind":"invoke","id":1,"channel":"window-is-maximized","args":[]}');
    });
  }
  const time = (performance.now() - start) / rounds;
  socket.close();
  return time;
}
