export * from './allkeys';
export * from './codeValues';
export * from './keyType';
