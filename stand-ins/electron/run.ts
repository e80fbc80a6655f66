import os from 'node:os';
import path from 'node:path';
import type { ChromiumScreen } from './chromiumScreen';
import type { Instance } from './instance';
import type { PageServer } from './pageServer';

/** What this run of the program has; without a preparation (as in unit tests) it owns nothing and shows nothing. */
export const run = {
  dataFolder: path.join(os.tmpdir(), `lumivane-${process.pid}`),
  autostartFolder: null as string | null,
  /** Where the first page starts, when the host names no place. */
  route: null as string | null,
  /** Whether addresses and files are handed to the system's own programs. */
  opensForReal: false,
  instance: null as Instance | null,
  server: null as PageServer | null,
  /** Null when the page is opened by somebody else's browser. */
  screen: null as ChromiumScreen | null,
  /** What has to end before the process does. */
  endings: [] as (() => unknown)[],
};
