import path from 'node:path';
import { defineConfig } from 'vite';
import { aliases } from '../../vite.common.ts';

const headers = {
  'content-security-policy': "default-src 'self' 'unsafe-inline'; script-src 'self' 'wasm-unsafe-eval'",
};

/** Shows every preset as light on a keyboard: `npx vite --config tests/presets/vite.config.ts`. Never part of a build. */
export default defineConfig({
  root: import.meta.dirname,
  base: './',
  cacheDir: path.resolve(import.meta.dirname, '../../node_modules/.vite-presets'),
  resolve: { alias: aliases },
  worker: { format: 'es' },
  server: { host: '127.0.0.1', fs: { allow: [path.resolve(import.meta.dirname, '../..')] } },
  preview: { headers },
});
