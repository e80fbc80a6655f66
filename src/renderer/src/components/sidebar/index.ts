export * from './LightSyncLayout';
