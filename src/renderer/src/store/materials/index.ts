export * from './materials';
export * from './types';
