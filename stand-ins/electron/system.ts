import { EventEmitter } from 'node:events';
import { nativeImage } from './nativeImage';

/** Keeping the machine awake, and its sleep, are only states here: tests fire "resume". */
const blockers = new Set<number>();
let lastBlocker = 0;

export const powerSaveBlocker: Electron.PowerSaveBlocker = {
  start: () => {
    blockers.add(++lastBlocker);
    return lastBlocker;
  },
  stop: (id) => blockers.delete(id),
  isStarted: (id) => blockers.has(id),
};

export const powerMonitor = new EventEmitter();

const displayOf = (size: Electron.Size) =>
  ({ id: 1, size, workAreaSize: size, scaleFactor: 1, bounds: { x: 0, y: 0, ...size } }) as Electron.Display;

/** Node.js knows no screens: there is one of a usual size, until the window has measured its own. */
let display = displayOf({ width: 1920, height: 1080 });

export const useRoom = (room: Electron.Size) => void (display = displayOf(room));

export const screen = {
  getPrimaryDisplay: () => display,
  getAllDisplays: () => [display],
};

/** The picture that the one screen shows. */
export const screenPicture = { current: nativeImage.createEmpty() };

export const desktopCapturer: Pick<Electron.DesktopCapturer, 'getSources'> = {
  getSources: async ({ types, thumbnailSize }) => {
    if (!types.includes('screen')) return [];
    const picture = screenPicture.current;
    const thumbnail = thumbnailSize?.width && !picture.isEmpty() ? picture.resize(thumbnailSize) : picture;
    return [{ id: 'screen:0:0', name: 'Entire screen', display_id: '1', thumbnail } as Electron.DesktopCapturerSource];
  },
};
