export * from './activeDevice';
export * from './deviceInfo';
export * from './previewDevices';
