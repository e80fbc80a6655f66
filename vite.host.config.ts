import path from 'node:path';
import { defineConfig } from 'vite';
import { aliases, forElectron, cacheFolder, outFolder } from './vite.common.ts';

const standIn = { electron: path.resolve(import.meta.dirname, 'stand-ins/electron/index.ts') };

/** The host: its own entry for Electron, `stand-ins/start.ts` without it. */
export default defineConfig({
  publicDir: false,
  cacheDir: cacheFolder,
  resolve: { alias: { ...aliases, ...(forElectron ? {} : standIn) } },
  ssr: forElectron ? { external: ['electron'] } : { noExternal: ['electron'] },
  build: {
    ssr: path.resolve(import.meta.dirname, forElectron ? 'src/main/index.ts' : 'stand-ins/start.ts'),
    outDir: path.join(outFolder, 'host'),
    emptyOutDir: true,
    target: 'node20',
    // A package needs no second copy of the sources.
    sourcemap: !forElectron,
    rolldownOptions: { output: { entryFileNames: 'main.js' } },
  },
});
