export * from './list';
export * from './memory';
export * from './records';
export type * from './types';
