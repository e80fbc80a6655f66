export * from './authorizedDevices';
export { hasPages, useDevicePages } from './devicePages';
export * from './opening';
export * from './receiver';
export * from './switching';
