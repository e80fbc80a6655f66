import type { WebContents } from 'electron';
import { giveUp } from '../giveUp';

/** A page that lives shorter than this has not died by chance. */
const SHORT_LIFE = 10_000;

/** The window has no buttons but those of its page, so a page whose process has died is loaded again. */
export function reviveDeadPage(contents: WebContents): void {
  let lastDeath = -Infinity;
  contents.on('render-process-gone', (_event, { reason }) => {
    if (reason === 'clean-exit') return;
    const now = performance.now();
    if (now - lastDeath < SHORT_LIFE) return giveUp(new Error(`The page ended again at once (${reason})`));
    console.error('The page has ended and is loaded again:', reason);
    lastDeath = now;
    contents.reload();
  });
}
