export * from './drawing';
export * from './materials';
export * from './types';
