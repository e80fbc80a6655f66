export * from './positions';
export * from './preferences';
export type * from './types';
