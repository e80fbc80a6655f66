export * from './areas';
export * from './commands';
export * from './transfer';
