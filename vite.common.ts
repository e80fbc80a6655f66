import path from 'node:path';

const source = path.resolve(import.meta.dirname, 'src');

export const aliases = {
  '@shared': path.join(source, 'shared'),
  '@': path.join(source, 'renderer/src'),
};

/** The program runs in Electron itself or on the stand-in, which is swapped in under Electron's name. */
export const forElectron = process.env.LUMIVANE_TARGET === 'electron';

/** Host, bridge script and page lie side by side; several builds at once each name a folder of their own. */
export const outFolder = path.resolve(import.meta.dirname, process.env.LUMIVANE_OUT ?? 'dist');

/** Vite lets one build at a time use this folder, so each output has its own. */
export const cacheFolder = path.join(outFolder, '.vite');
