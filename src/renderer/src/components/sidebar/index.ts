export * from './LightSyncLayout';
export type { MenuEntry, MenuGroup } from './menu';
