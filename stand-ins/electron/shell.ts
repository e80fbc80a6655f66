/*
 * Notes targets in `record.opened` and, if `run.opensForReal` is set, also passes them to the
 * platform's opener. The methods that open something meet in `handOver`, which records first, so
 * the record holds even what no program could open.
 */
import { spawn } from 'node:child_process';
import { existsSync } from 'node:fs';
import path from 'node:path';
import { record } from './record';
import { run } from './run';

type Functions = 'openExternal' | 'openPath' | 'showItemInFolder' | 'readShortcutLink';

const openers: Partial<Record<NodeJS.Platform, string>> = { linux: 'xdg-open', darwin: 'open', win32: 'explorer' };

/** With a window on the screen a person waits for it to open; otherwise it is only recorded. */
function handOver(target: string): void {
  record.opened.push(target);
  const opener = openers[process.platform];
  if (!run.opensForReal || !opener) return;
  // Detached and unreferenced, the opener can outlive this process and does not keep it running.
  const program = spawn(opener, [target], { detached: true, stdio: 'ignore' });
  program.on('error', () => console.warn(`${opener} is missing, so this was not opened: ${target}`));
  program.unref();
}

export const shell: Pick<Electron.Shell, Functions> = {
  openExternal: async (url) => handOver(url),
  openPath: async (file) => {
    // As in Electron, failure is returned as text and the empty string means success; a missing
    // file is not recorded.
    if (!existsSync(file)) return `The file does not exist: ${file}`;
    handOver(file);
    return '';
  },
  showItemInFolder: (file) => handOver(path.dirname(file)),
  readShortcutLink: (file) => {
    throw new Error(`Shortcuts are read on Windows only: ${file}`);
  },
};
