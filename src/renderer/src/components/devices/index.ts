export * from './AuthorizedDevicesProvider';
