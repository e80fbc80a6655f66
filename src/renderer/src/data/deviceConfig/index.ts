export * from './constants';
export * from './device-config';
export * from './layoutResolution';
export * from './types';
