/*
 * Loads the measures through a Vite server that opens no port, and passes them the command line's
 * arguments.
 */
import path from 'node:path';
import { createServer } from 'vite';
import { root } from './processes.mjs';

/** Vite reads the measures, which are written in TypeScript like the program. */
const vite = await createServer({
  configFile: path.join(root, 'vitest.config.ts'),
  root,
  server: { middlewareMode: true, ws: false, watch: null },
  optimizeDeps: { noDiscovery: true },
  logLevel: 'error',
  appType: 'custom',
});
try {
  const { runBenches } = await vite.ssrLoadModule('/tests/bench/run.ts');
  await runBenches(process.argv.slice(2));
} catch (error) {
  process.stderr.write(`${error.stack}\n`);
  // Exiting right here would skip the `finally` that closes the server.
  process.exitCode = 1;
} finally {
  await vite.close();
}
// Ends the process even if a measure left something open, and keeps `exitCode`.
process.exit();
