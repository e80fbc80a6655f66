export * from './crc';
export * from './image';
export * from './magnetic';
export * from './mechanical';
export * from './service';
