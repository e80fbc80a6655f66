export * from './materialData';
export * from './vocabulary';
