export * from './list';
export * from './memory';
export type * from './types';
