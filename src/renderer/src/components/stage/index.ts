/**
 * The drawing surface of the lighting studio. It brings a large library: only pages that are loaded when they are first
 * opened may import it.
 */
export * from './elements';
export * from './keyboardModel';
export * from './pixels';
export * from './presetShapes';
export * from './stage';
export * from './storedScene';
