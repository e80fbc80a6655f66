export * from './CustomKeyFilters';
export * from './useCustomKeyFilter';
export * from './useCustomKeyFaces';
