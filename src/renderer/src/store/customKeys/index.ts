export * from './dispatcher';
export * from './slots';
export * from './storage';
export type * from './types';
