import path from 'node:path';
import { defineConfig, mergeConfig } from 'vite';
import gallery from '../gallery/vite.config';

/** The keyboard in every state: `npx vite --config tests/gallery-keyboard/vite.config.ts`. Never part of a build. */
export default mergeConfig(
  gallery,
  defineConfig({
    root: import.meta.dirname,
    cacheDir: path.resolve(import.meta.dirname, '../../node_modules/.vite-gallery-keyboard'),
  }),
);
