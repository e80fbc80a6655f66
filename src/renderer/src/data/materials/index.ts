export * from './lookups';
export * from './materialData';
export * from './previewRoute';
export * from './vocabulary';
