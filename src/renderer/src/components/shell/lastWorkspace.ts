const LAST_WORKSPACE_STORAGE_KEY = 'lumivane-last-workspace';

/** Where each workspace begins: the page that was shown last may not suit the keyboard that is found next time. */
const entrances = new Map([
  ['hub', '/hub'],
  ['keyboard-driver', '/keyboard-driver/light-effect'],
  ['light-sync', '/light-sync/library'],
]);

/** Remembers where the user works, for the next start and for pages that stand beside the work. */
export function persistLastWorkspaceFromPathname(pathname: string): void {
  const workspace = pathname.split('/')[1];
  if (entrances.has(workspace)) localStorage.setItem(LAST_WORKSPACE_STORAGE_KEY, workspace);
}

export const lastWorkspacePath = () => entrances.get(localStorage.getItem(LAST_WORKSPACE_STORAGE_KEY) ?? '') ?? '/hub';
