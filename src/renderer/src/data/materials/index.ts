export * from './lookups';
export * from './materialData';
export * from './vocabulary';
