export * from './constants';
export * from './device-config';
export { CAP_SIZE } from './layoutKeys';
export * from './layoutResolution';
export * from './types';
