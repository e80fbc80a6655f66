export * from './areas';
export * from './axisModes';
export * from './commands';
export * from './transfer';
