export * from './settings';
export * from './splashCursor';
