import { type ChildProcess, spawn, spawnSync } from 'node:child_process';
import { once } from 'node:events';
import type { Readable } from 'node:stream';
import { PATIENCE } from '../patience';

/** The screen of a small laptop with a window manager, which nobody sees and nobody else uses. */
export async function openVirtualDesktop() {
  const screen = spawn('Xvfb', ['-displayfd', '3', '-screen', '0', '1366x768x24', '-nolisten', 'tcp'], {
    stdio: ['ignore', 'ignore', 'ignore', 'pipe'],
  });
  const [number] = await once(screen.stdio[3] as Readable, 'data');
  const env = { ...process.env, DISPLAY: `:${String(number).trim()}`, WAYLAND_DISPLAY: '' };
  const manager = spawn('openbox', { env, stdio: 'ignore' });
  return {
    env,
    /** What a person does with mouse and keys, in the words of xdotool. */
    act: (...words: string[]) => spawnSync('xdotool', words, { env, timeout: PATIENCE }).stdout.toString(),
    close: async () => {
      await end(manager);
      await end(screen);
    },
  };
}

async function end(program: ChildProcess): Promise<void> {
  const ended = once(program, 'exit');
  program.kill();
  await ended;
}
