/**
 * Sorts paths by how they begin: whatever does not start with '/keyboard-driver' falls to
 * 'light-sync', even '/hub'.
 */
export type Scope = 'keyboard-driver' | 'light-sync';

export const isKeyboardDriverScope = (path: string) => path.startsWith('/keyboard-driver');

export const deriveScope = (path: string): Scope => (isKeyboardDriverScope(path) ? 'keyboard-driver' : 'light-sync');

/**
 * The added slash keeps '/hub' from matching '/hubs', while '/hub/a' still does.
 */
export const isActivePath = (path: string, entry: string) => path === entry || path.startsWith(`${entry}/`);
