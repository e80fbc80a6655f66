/**
 * Every channel between the host and the page, with its arguments and its answer.
 * Both sides take their types from here; a test finds a channel that the host lacks.
 */

import type { AudioBandData, LightData, LightEngineDevice, LightScene } from './lightScene';

export type Priority = 'high' | 'normal';

/** What the HID facility tells of one interface; further fields travel along untouched. */
export interface HidDeviceEntry {
  path: string;
  vendorId: number;
  productId: number;
  usagePage?: number;
  usage?: number;
  product?: string;
  manufacturer?: string;
  serialNumber?: string;
  release?: number;
  interface?: number;
  /** Of an opened interface: everything that is listed under its path. */
  collections?: readonly { usagePage: number; usage: number }[];
}

/** A field that is missing or 0 filters nothing. */
export interface HidFilter {
  vendorId?: number;
  productId?: number;
  usagePage?: number;
  usage?: number;
}

/** The first bytes that the answer to a request repeats. */
export interface ExpectedResponse {
  cmdId: number;
  addrLow: number;
  addrHigh: number;
}

/** Begins the error of a device that the system keeps from this user; any other text means that the device fails. */
export const HID_ACCESS_DENIED = 'No permission to open the HID device';

export interface HidDataEvent {
  path: string;
  data: number[];
}

export interface HidDisconnectEvent {
  path: string;
  deviceInfo: HidDeviceEntry;
}

export interface HidDeviceChangedEvent {
  type: 'attach' | 'detach';
  vendorId: number;
  productId: number;
}

/** `success` false comes with the reason. */
export interface Outcome {
  success: boolean;
  error?: string;
}

export interface AppEntry {
  id: string;
  name: string;
  shortcutPath: string;
  targetPath: string;
  icon: string | null;
}

export interface LightEngineStatus {
  running: boolean;
  mode: string | null;
  fps: number;
  deviceCount: number;
}

export interface ScreenCaptureOptions {
  /** In pixels of the small picture. */
  sampleWidth?: number;
  sampleHeight?: number;
  frameRate?: number;
}

/** A small picture of the screen: red, green, blue and alpha of each pixel, in rows from the top. */
interface ScreenPicture {
  data: Uint8Array;
  width: number;
  height: number;
}

export interface CaptureSource {
  id: string;
  name: string;
  thumbnail?: string;
}

/** The whole picture of a captured window or screen, as a PNG data address. */
interface CapturedFrame {
  sourceId: string;
  sourceName: string;
  image: string;
  /** Milliseconds since the epoch. */
  timestamp: number;
}

/** The page asks, the host answers once. */
export interface Requests {
  'hid:list-devices': (filter?: HidFilter) => HidDeviceEntry[];
  'hid:open-device': (path: string, options?: unknown) => { path: string; deviceInfo: HidDeviceEntry };
  'hid:close-device': (path: string) => void;
  'hid:write': (path: string, data: number[], priority?: Priority) => number;
  'hid:write-and-wait-response': (
    path: string,
    data: number[],
    expected: ExpectedResponse,
    timeout?: number,
    priority?: Priority,
  ) => number[];
  'hid:get-opened-devices': () => HidDeviceEntry[];

  'light-engine:load-scene': (scene: LightScene) => Outcome;
  'light-engine:unload-scene': () => Outcome;
  'light-engine:start': () => Outcome;
  'light-engine:stop': () => Outcome;
  'light-engine:add-device': (device: LightEngineDevice) => Outcome;
  'light-engine:remove-device': (deviceId: string) => Outcome;
  'light-engine:clear-devices': () => Outcome;
  'light-engine:get-status': () => LightEngineStatus;
  'light-engine:pause-sync': () => Outcome;
  'light-engine:resume-sync': () => Outcome;
  'light-engine:pause-device-sync': (actualDeviceId: string) => Outcome;
  'light-engine:resume-device-sync': (actualDeviceId: string) => Outcome;

  'screen-capture:start': (options?: ScreenCaptureOptions) => Outcome;
  'screen-capture:stop': () => Outcome;
  'screen-capture:is-running': () => boolean;
  'screen-capture:update-config': (options: ScreenCaptureOptions) => Outcome;

  'apps:scan-start-menu': () => Outcome & { items: AppEntry[] };
  'apps:pick-file': () => Outcome & { canceled?: boolean; entry?: AppEntry | null };
  'apps:get-icon': (filePath: string) => Outcome & { icon?: string | null };
  'apps:launch-url': (url: string) => Outcome;
  'apps:launch-path': (targetPath: string) => Outcome;

  'window-is-maximized': () => boolean;
  /**
   * For a page that first asks its user: the closing window stays. False where none closes, or the program ends. Then a
   * restart that was asked for is off.
   */
  'window-stay': () => boolean;

  'settings:set-auto-launch': (enabled: boolean) => Outcome;
  'settings:get-auto-launch': () => boolean;
  'settings:set-language': (language: string) => Outcome;

  /** The signed-in user's credential; empty when there is none. */
  'access-token:read': () => string;
  'access-token:write': (token: string) => void;

  'updater:check-for-updates': () => null;
  'updater:download-update': () => never;
  'updater:quit-and-install': () => void;
  'updater:get-version': () => string;
  'updater:get-feed-url': () => { url: string };
  'updater:renderer-ready': () => Outcome;

  'desktop-capturer:getSources': (options: unknown) => CaptureSource[];
  'rtaudio:start': (options?: unknown) => never;
  'rtaudio:stop': () => Outcome;
  'docs:open-canvas2d-guide': () => Outcome & { canceled?: boolean; filePath?: string };
}

/** The page tells, nobody answers. */
export interface Notices {
  ping: () => void;
  'window-minimize': () => void;
  'window-maximize': () => void;
  'window-close': () => void;
  'light-engine:update-audio': (data: AudioBandData) => void;
  'light-engine:update-params': (params: Record<string, unknown>) => void;
  'light-engine:sync-light-data': (lightData: LightData, deviceId?: string) => void;
}

/** The host tells the main window. */
export interface Events {
  'hid:data': HidDataEvent;
  'hid:disconnect': HidDisconnectEvent;
  'hid:device-changed': HidDeviceChangedEvent;
  'screen-capture:frame-data': ScreenPicture;
  'screen-capture:frame': CapturedFrame;
  'game-recognition:initialize': Record<string, unknown>;
  'game-recognition:started': void;
  'game-recognition:stopped': void;
  'game-recognition:state-update': Record<string, unknown>;
  'window-maximized': void;
  'window-unmaximized': void;
  'window-minimized': void;
  'window-restored': void;
  'power:resume': void;
  'rtaudio:data': unknown;
  'update:checking': void;
  'update:available': unknown;
  'update:not-available': void;
  'update:download-progress': unknown;
  'update:downloaded': unknown;
  'update:error': unknown;
}

export type RequestChannel = keyof Requests;
export type NoticeChannel = keyof Notices;
export type EventChannel = keyof Events;

/** The channels that the page may reach by name, because no named object offers them. */
export const OPEN_REQUESTS = [
  'desktop-capturer:getSources',
  'rtaudio:start',
  'rtaudio:stop',
  'docs:open-canvas2d-guide',
] as const satisfies readonly RequestChannel[];
export const OPEN_EVENTS = ['rtaudio:data', 'power:resume'] as const satisfies readonly EventChannel[];
