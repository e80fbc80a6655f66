import path from 'node:path';
import { defineConfig } from 'vite';
import { aliases } from '../../../vite.common.ts';

/** Only for tests. */
export default defineConfig({
  root: import.meta.dirname,
  base: './',
  cacheDir: path.resolve(import.meta.dirname, '../../../node_modules/.vite-studio'),
  resolve: { alias: aliases },
  worker: { format: 'es' },
});
