import { spawn } from 'node:child_process';
import { access, constants, open } from 'node:fs/promises';
import path from 'node:path';

/** How the menus of Linux desktops list a program: a text that names it. */
const isEntry = (file: string) => path.extname(file) === '.desktop';

/**
 * Linux desktops open documents by their kind but start no program that way, so the host must tell them apart. Without
 * its full path, another program of the same name could be started.
 */
export async function isProgram(file: string): Promise<boolean> {
  if (process.platform !== 'linux' || !path.isAbsolute(file)) return false;
  try {
    await access(file, isEntry(file) ? constants.R_OK : constants.X_OK);
    if (isEntry(file)) return true;
    const start = await readStart(file);
    return start.startsWith('\x7fELF') || start.startsWith('#!');
  } catch {
    return false;
  }
}

/** Starts the program by its path, without a shell and without arguments of ours; it lives on when the host ends. */
export function startProgram(file: string): Promise<void> {
  return new Promise((resolve, reject) => {
    const [command, args] = isEntry(file) ? ['gio', ['launch', file]] : [file, []];
    const program = spawn(command, args, { cwd: path.dirname(file), detached: true, stdio: 'ignore' });
    // `gio` ends at once, and only then tells whether it could.
    if (isEntry(file))
      program.once('exit', (code) => (code === 0 ? resolve() : reject(new Error(`${file} did not start`))));
    else program.once('spawn', resolve);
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
