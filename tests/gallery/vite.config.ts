import path from 'node:path';
import tailwindcss from '@tailwindcss/vite';
import react from '@vitejs/plugin-react';
import { defineConfig } from 'vite';

const src = path.resolve(import.meta.dirname, '../../src');

/** The developers' page of the kit: `npx vite --config tests/gallery/vite.config.ts`. Never part of a build. */
export default defineConfig({
  root: import.meta.dirname,
  cacheDir: path.resolve(import.meta.dirname, '../../node_modules/.vite-gallery'),
  plugins: [react(), tailwindcss()],
  resolve: { alias: { '@shared': path.join(src, 'shared'), '@': path.join(src, 'renderer/src') } },
  server: { host: '127.0.0.1', fs: { allow: [path.resolve(import.meta.dirname, '../..')] } },
});
