export * from './foreignCode';
export * from './preset';
export * from './presetTypes';
