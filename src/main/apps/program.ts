import { spawn } from 'node:child_process';
import { access, constants, open } from 'node:fs/promises';
import path from 'node:path';

/**
 * Linux desktops open documents by their kind but start no program that way, so the host must tell them apart. Without
 * its full path, another program of the same name could be started.
 */
export async function isProgram(file: string): Promise<boolean> {
  if (process.platform !== 'linux' || !path.isAbsolute(file)) return false;
  try {
    await access(file, constants.X_OK);
    const start = await readStart(file);
    return start.startsWith('\x7fELF') || start.startsWith('#!');
  } catch {
    return false;
  }
}

/** Starts the program by its path, without a shell and without arguments; it lives on when the host ends. */
export function startProgram(file: string): Promise<void> {
  return new Promise((resolve, reject) => {
    const program = spawn(file, { cwd: path.dirname(file), detached: true, stdio: 'ignore' });
    program.once('spawn', resolve);
    program.once('error', reject);
    program.unref();
  });
}

async function readStart(file: string): Promise<string> {
  const handle = await open(file);
  try {
    const { buffer, bytesRead } = await handle.read(Buffer.alloc(4), 0, 4);
    return buffer.toString('latin1', 0, bytesRead);
  } finally {
    await handle.close();
  }
}
