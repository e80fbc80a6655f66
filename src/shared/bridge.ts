/*
 * Gives the page typed access to the host, without any code that runs. Function types are derived
 * from the channel maps, so a changed argument or answer there reaches the members here that name
 * the channel. Requests become functions that return promises, notices return nothing, and events
 * take a callback and hand back a remover. The objects built from these are merged into `Window`
 * as optional properties, so a caller has to test for each before using it.
 */
import type {
  EventChannel,
  Events,
  HidDataEvent,
  HidDeviceChangedEvent,
  HidDisconnectEvent,
  NoticeChannel,
  Notices,
  OPEN_EVENTS,
  OPEN_REQUESTS,
  RequestChannel,
  Requests,
} from './channels';

/** What the host's bridge script publishes into the page's global scope. */

export type Remove = () => void;
/**
 * Keeps the arguments of the channel and wraps its answer: `hid:write` answers with a number, so
 * `write` gives a `Promise<number>`. Where the map says `never`, as for `updater:download-update`,
 * the promise has no value to resolve to.
 */
type Ask<C extends RequestChannel> = (...args: Parameters<Requests[C]>) => Promise<ReturnType<Requests[C]>>;
type Tell<C extends NoticeChannel> = Notices[C];
/**
 * The callback gets the payload alone, unlike a listener of `IpcBridge`, which has another
 * argument before it. Keep the returned function: these objects have no other way to unsubscribe.
 */
type Hear<C extends EventChannel> = (callback: (payload: Events[C]) => void) => Remove;

export interface HidBridge {
  listDevices: Ask<'hid:list-devices'>;
  openDevice: Ask<'hid:open-device'>;
  closeDevice: Ask<'hid:close-device'>;
  write: Ask<'hid:write'>;
  writeAndWaitResponse: Ask<'hid:write-and-wait-response'>;
  getOpenedDevices: Ask<'hid:get-opened-devices'>;
  /**
   * These three name their event types directly instead of going through `Hear`, so giving the
   * channel another type in `Events` doesn't change them.
   */
  onData(callback: (event: HidDataEvent) => void): Remove;
  onDisconnect(callback: (event: HidDisconnectEvent) => void): Remove;
  onDeviceChanged(callback: (event: HidDeviceChangedEvent) => void): Remove;
}

interface LightEngineBridge {
  loadScene: Ask<'light-engine:load-scene'>;
  unloadScene: Ask<'light-engine:unload-scene'>;
  start: Ask<'light-engine:start'>;
  stop: Ask<'light-engine:stop'>;
  addDevice: Ask<'light-engine:add-device'>;
  removeDevice: Ask<'light-engine:remove-device'>;
  clearDevices: Ask<'light-engine:clear-devices'>;
  /**
   * The three notices return no promise: a caller can't wait for them or learn from them that
   * something failed. The requests around them, but for `getStatus`, resolve to an `Outcome`,
   * whose `success` has to be looked at even when nothing was thrown.
   */
  updateAudio: Tell<'light-engine:update-audio'>;
  updateParams: Tell<'light-engine:update-params'>;
  syncLightData: Tell<'light-engine:sync-light-data'>;
  getStatus: Ask<'light-engine:get-status'>;
  pauseSync: Ask<'light-engine:pause-sync'>;
  resumeSync: Ask<'light-engine:resume-sync'>;
  pauseDeviceSync: Ask<'light-engine:pause-device-sync'>;
  resumeDeviceSync: Ask<'light-engine:resume-device-sync'>;
}

interface ScreenCaptureBridge {
  start: Ask<'screen-capture:start'>;
  stop: Ask<'screen-capture:stop'>;
  isRunning: Ask<'screen-capture:is-running'>;
  updateConfig: Ask<'screen-capture:update-config'>;
  /**
   * Brings the small picture as raw bytes, four to a pixel; the PNG of `screen-capture:frame` is
   * another channel, which no object here offers.
   */
  onFrameData: Hear<'screen-capture:frame-data'>;
}

export interface AppsBridge {
  scanStartMenu: Ask<'apps:scan-start-menu'>;
  pickFile: Ask<'apps:pick-file'>;
  getIcon: Ask<'apps:get-icon'>;
  launchUrl: Ask<'apps:launch-url'>;
  launchPath: Ask<'apps:launch-path'>;
}

interface WindowBridge {
  minimize: Tell<'window-minimize'>;
  maximize: Tell<'window-maximize'>;
  close: Tell<'window-close'>;
  isMaximized: Ask<'window-is-maximized'>;
  stay: Ask<'window-stay'>;
  onMaximize: Hear<'window-maximized'>;
  onUnmaximize: Hear<'window-unmaximized'>;
  onMinimize: Hear<'window-minimized'>;
  onRestore: Hear<'window-restored'>;
}

interface SettingsBridge {
  setAutoLaunch: Ask<'settings:set-auto-launch'>;
  getAutoLaunch: Ask<'settings:get-auto-launch'>;
  setLanguage: Ask<'settings:set-language'>;
}

/** The platform's protected storage; where it has none, the host keeps the token until it ends. */
interface AccessTokenBridge {
  read: Ask<'access-token:read'>;
  write: Ask<'access-token:write'>;
}

interface UpdaterBridge {
  /**
   * Resolves to null whatever the check finds; the result has to come through the listeners below,
   * so subscribe first.
   */
  checkForUpdates: Ask<'updater:check-for-updates'>;
  downloadUpdate: Ask<'updater:download-update'>;
  quitAndInstall: Ask<'updater:quit-and-install'>;
  getVersion: Ask<'updater:get-version'>;
  getFeedUrl: Ask<'updater:get-feed-url'>;
  rendererReady: Ask<'updater:renderer-ready'>;
  onCheckingForUpdate: Hear<'update:checking'>;
  onUpdateAvailable: Hear<'update:available'>;
  onUpdateNotAvailable: Hear<'update:not-available'>;
  onDownloadProgress: Hear<'update:download-progress'>;
  onUpdateDownloaded: Hear<'update:downloaded'>;
  onUpdateError: Hear<'update:error'>;
}

/**
 * A union of the names in the constant list: a channel added to `OPEN_REQUESTS` can be invoked
 * here at once. The list is imported as a type, so its values aren't loaded.
 */
type OpenRequest = (typeof OPEN_REQUESTS)[number];
type OpenEvent = (typeof OPEN_EVENTS)[number];

/**
 * Reaches only the channels that no named object offers. The listener gets a bookkeeping argument first. Use the
 * remover that `on` returns: a function loses its identity on the way out of an isolated page, and `off` misses it.
 */
export interface IpcBridge {
  ipcRenderer: {
    invoke<C extends OpenRequest>(channel: C, ...args: Parameters<Requests[C]>): Promise<ReturnType<Requests[C]>>;
    on<C extends OpenEvent>(channel: C, listener: (event: unknown, payload: Events[C]) => void): Remove;
    off<C extends OpenEvent>(channel: C, listener: (event: unknown, payload: Events[C]) => void): void;
  };
}

/** Each is missing when the page runs without the host. */
export interface BridgeObjects {
  ipcBridge?: IpcBridge;
  api?: Record<string, never>;
  hidBridge?: HidBridge;
  updater?: UpdaterBridge;
  windowBridge?: WindowBridge;
  settingsBridge?: SettingsBridge;
  accessTokenBridge?: AccessTokenBridge;
  screenCapture?: ScreenCaptureBridge;
  lightEngine?: LightEngineBridge;
  appsBridge?: AppsBridge;
}

declare global {
  // Merges with the DOM's own `Window`. This works from inside a module only within `declare
  // global`.
  interface Window extends BridgeObjects {}
}
