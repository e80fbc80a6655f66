export * from './items';
export * from './storage';
export type * from './types';
