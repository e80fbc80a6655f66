import { readStored, store } from '@/lib/storage';
import { menu } from './pages';

const LAST_WORKSPACE_STORAGE_KEY = 'lumivane-last-workspace';

/** Where each workspace begins: the page that was shown last may not suit the keyboard that is found next time. */
const entrances = new Map([['hub', '/hub'], ...menu.map(({ scope, items }) => [scope, items[0].path] as const)]);

/** Remembers where the user works, for the next start. */
export function persistLastWorkspaceFromPathname(pathname: string): void {
  const workspace = pathname.split('/')[1];
  if (entrances.has(workspace)) store(LAST_WORKSPACE_STORAGE_KEY, workspace);
}

export const lastWorkspacePath = () => entrances.get(readStored(LAST_WORKSPACE_STORAGE_KEY) ?? '') ?? '/hub';
