export * from './activeDevice';
export * from './batch';
export * from './deviceInfo';
export * from './leftMode';
export * from './modes';
export * from './previewDevices';
export * from './selection';
