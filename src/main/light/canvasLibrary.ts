import { createRequire } from 'node:module';

type CanvasLibrary = typeof import('@napi-rs/canvas');
let library: CanvasLibrary | undefined;

/** Takes a fifth of a second to load, which nobody should wait for who draws nothing. */
export const canvasLibrary = () => (library ??= createRequire(import.meta.url)('@napi-rs/canvas') as CanvasLibrary);
