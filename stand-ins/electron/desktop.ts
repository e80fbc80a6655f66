/*
 * Lets a caller look at and work the desktop parts that nobody can reach by hand. Reading gathers
 * the window, the tray and the shared record into one plain object; acting writes to that record,
 * clicks tray items or emits events on the program's own objects. Answers wait in the record until
 * a dialog takes them.
 */
import type { DesktopControl } from '../desktop';
import { app } from './app';
import { BrowserWindow } from './browserWindow';
import { stripes } from './nativeImage';
import { record } from './record';
import { powerMonitor, screenPicture } from './system';
import { Tray } from './tray';

const events: Record<string, () => unknown> = {
  resume: () => powerMonitor.emit('resume'),
  'second-instance': () => app.emit('second-instance', {}, [], ''),
  activate: () => app.emit('activate', {}, false),
  'tray-click': () => Tray.current?.emit('click'),
  'tray-double-click': () => Tray.current?.emit('double-click'),
};

/** The hand on what no person can touch here: tray, dialogs, sleep. */
export const desktop: DesktopControl = {
  state: () => ({
    window: describe(BrowserWindow.fromId(0)),
    tray: record.tray && { toolTip: record.tray.toolTip, items: record.tray.items.flatMap(({ label }) => label ?? []) },
    dialogs: record.dialogs,
    opened: record.opened,
  }),
  act({ click, answer, fire, screen }) {
    // Picture and answer are set before the click and the event, so that whatever those set off
    // already finds them.
    if (screen !== undefined) screenPicture.current = stripes(screen);
    if (answer !== undefined) record.answers.push(answer);
    if (click !== undefined)
      find(record.tray?.items.find(({ label }) => label === click)?.click, `tray item "${click}"`)();
    // A name outside the table throws, but a tray event without a current tray does nothing.
    if (fire !== undefined) find(events[fire], `event "${fire}"`)();
  },
};

function find(action: unknown, name: string): () => void {
  if (typeof action !== 'function') throw new Error(`There is no ${name}`);
  return action as () => void;
}

const describe = (window: BrowserWindow | null) =>
  window && {
    visible: window.isVisible(),
    focused: window.isFocused(),
    minimized: window.isMinimized(),
    maximized: window.isMaximized(),
    bounds: window.getBounds(),
  };
