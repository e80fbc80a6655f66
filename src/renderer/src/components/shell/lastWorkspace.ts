const workspace = /^\/(hub|keyboard-driver|light-sync)(\/|$)/;
let lastPath = '/hub';

/** Remembers where the user works, so that a page beside the work finds the way back. Each start begins on the hub. */
export function persistLastWorkspaceFromPathname(pathname: string): void {
  if (workspace.test(pathname)) lastPath = pathname;
}

export const lastWorkspacePath = () => lastPath;
