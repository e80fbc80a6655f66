export * from './authorizedDevices';
export { useDevicePages } from './devicePages';
export * from './opening';
export * from './receiver';
export * from './switching';
