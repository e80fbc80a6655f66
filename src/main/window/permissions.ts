import { desktopCapturer, type BrowserWindow, type Session } from 'electron';

const localHosts = ['localhost', '127.0.0.1', '[::1]'];

/** The packaged page, or the development server on this machine. */
export function isOwnOrigin(origin: string): boolean {
  if (!URL.canParse(origin)) return false;
  const { protocol, hostname } = new URL(origin);
  return protocol === 'file:' || (protocol === 'http:' && localHosts.includes(hostname));
}

type Handler = NonNullable<Parameters<Session['setPermissionRequestHandler']>[0]>;

/** What the page may ask for: its cameras and microphones, a picture of the screen, and to copy a text. */
const requestable: Parameters<Handler>[1][] = ['media', 'display-capture', 'clipboard-sanitized-write'];

/** Without an answer of ours, Electron grants every request of every frame. */
export function limitRequests(session: Session): void {
  session.setPermissionRequestHandler((_contents, permission, answer, { isMainFrame, requestingUrl }) =>
    answer(isMainFrame && isOwnOrigin(requestingUrl) && requestable.includes(permission))
  );
}

/** The page may use HID devices; its request for one gets the first, without a chooser. All other checks fail. */
export function permitHid(window: BrowserWindow): void {
  const { session } = window.webContents;
  session.setPermissionCheckHandler((_contents, permission, requestingOrigin, details) =>
    permission === 'hid' && isOwnOrigin(details.securityOrigin ?? requestingOrigin)
  );
  session.setDevicePermissionHandler(({ deviceType, origin }) => deviceType === 'hid' && isOwnOrigin(origin));

  const choose = (
    event: Electron.Event,
    details: Electron.SelectHidDeviceDetails,
    answer: (deviceId?: string | null) => void,
  ) => {
    event.preventDefault();
    answer(details.deviceList.at(0)?.deviceId);
  };
  session.on('select-hid-device', choose);
  // The session outlives the window; a second listener would answer twice.
  window.once('closed', () => session.removeListener('select-hid-device', choose));
}

/** A display capture of the page gets the first screen, with the sound that the system plays. */
export function permitCapture(session: Session): void {
  session.setDisplayMediaRequestHandler(async (_request, answer) => {
    const screens = await desktopCapturer.getSources({ types: ['screen'] }).catch((error) => {
      console.error('[DisplayMedia] 获取屏幕源失败:', error);
      return [];
    });
    answer(screens.length ? { video: screens[0], audio: 'loopback' } : null);
  });
}
