export * from './authorizedDevices';
export * from './autoConnect';
export * from './chain';
export * from './receiver';
export * from './switching';
