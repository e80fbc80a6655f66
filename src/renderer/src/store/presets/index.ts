export * from './networkPresets';
export type * from './types';
export * from './userPresets';
