export * from './authorizedDevices';
export { hasPages, lookForOwner, useDevicePages } from './devicePages';
export * from './opening';
export * from './receiver';
export * from './switching';
