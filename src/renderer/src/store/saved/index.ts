export * from './SavedRecords';
