import path from 'node:path';
import { defineConfig } from 'vite';
import { aliases, forElectron, cacheFolder, outFolder } from './vite.common.ts';

const standIn = { electron: path.resolve(import.meta.dirname, 'stand-ins/electron/page/index.ts') };

/** The script that publishes the bridge objects: Electron loads it before the page, the stand-in puts it into the page. */
export default defineConfig({
  publicDir: false,
  cacheDir: cacheFolder,
  resolve: { alias: { ...aliases, ...(forElectron ? {} : standIn) } },
  define: forElectron
    ? {}
    : { 'process.contextIsolated': 'true', 'process.env.XDG_SESSION_TYPE': 'document.currentScript.dataset.session' },
  build: {
    outDir: path.join(outFolder, 'bridge'),
    emptyOutDir: true,
    target: 'chrome140',
    minify: false,
    lib: {
      entry: path.resolve(import.meta.dirname, 'src/bridge/index.ts'),
      name: 'bridge',
      formats: [forElectron ? 'cjs' : 'iife'],
      fileName: () => 'index.cjs',
    },
    rolldownOptions: { external: forElectron ? ['electron'] : [] },
  },
});
