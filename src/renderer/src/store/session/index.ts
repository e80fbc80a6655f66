export * from './authorizedDevices';
export * from './opening';
export * from './receiver';
export * from './switching';
