const followers = new Set<() => void>();
const tell = () => followers.forEach((follow) => follow());
let isAway = false;

/**
 * Follows the window for all who draw. The desktop program's page keeps its full pace in the tray, and counts as
 * visible there: only the host knows better.
 */
export function watchWindow(): void {
  const change = (away: boolean) => () => {
    isAway = away;
    tell();
  };
  document.addEventListener('visibilitychange', tell);
  window.windowBridge?.onMinimize(change(true));
  window.windowBridge?.onRestore(change(false));
  // Not every system tells of one that comes back as large as the screen.
  addEventListener('focus', change(false));
}

/** Whether somebody may be looking. */
export const isWindowInSight = () => !isAway && !document.hidden;

/** Is told of every change. Returns what ends it. */
export function followWindow(follow: () => void): () => void {
  followers.add(follow);
  return () => void followers.delete(follow);
}
