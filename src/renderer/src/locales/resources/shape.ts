import type { enUSResources } from './en-US';

/** The English tree sets the shape: a text that another language lacks does not compile. */
export type Resources = typeof enUSResources;
