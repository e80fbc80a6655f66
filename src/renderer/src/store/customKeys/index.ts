export * from './dispatcher';
export * from './list';
export * from './slots';
export * from './storage';
export type * from './types';
