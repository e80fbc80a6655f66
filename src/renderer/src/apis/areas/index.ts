export * from './areas';
export * from './deviceInfo';
export * from './keyTables';
export * from './light';
export * from './settings';
export * from './transfer';
