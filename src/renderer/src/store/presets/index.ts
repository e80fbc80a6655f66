export { evalPresetCode, readPresetsWith } from './evaluate';
export * from './networkPresets';
export type * from './types';
export * from './userPresets';
