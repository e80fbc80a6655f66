export { HubPage } from './HubPage';
export type { StudioPath } from './parts/quickEntries';
