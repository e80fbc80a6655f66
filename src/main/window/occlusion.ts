import type { BrowserWindow } from 'electron';
import type { Send } from '../channels';

const INTERVAL = 500;

/** Not every version and system can tell whether other windows cover this one. */
type Coverable = BrowserWindow & { isOccluded?(): boolean };

/** Reports a covered window as minimised and an uncovered one as restored. Returns what ends the watch. */
export function watchOcclusion(window: Coverable, send: Send): () => void {
  let covered = false;
  const timer = setInterval(() => {
    if (window.isDestroyed() || window.isMinimized()) return;
    const now = window.isOccluded?.() ?? false;
    if (now !== covered) send(now ? 'window-minimized' : 'window-restored');
    covered = now;
  }, INTERVAL);
  return () => clearInterval(timer);
}
