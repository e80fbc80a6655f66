export * from './CustomKeyFilters';
export * from './useCustomKeyFilter';
