export * from './preset';
export * from './presetTypes';
