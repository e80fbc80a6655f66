import { EventEmitter } from 'node:events';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { GameRecognitionService } from './GameRecognitionService';

const { getSources, windows } = vi.hoisted(() => ({ getSources: vi.fn(), windows: [] as FakeWindow[] }));

class FakeWindow extends EventEmitter {
  gone = false;
  webContents = Object.assign(new EventEmitter(), { send: vi.fn(), setWindowOpenHandler: vi.fn() });
  loadFile = vi.fn(async () => {});
  setIgnoreMouseEvents = vi.fn();
  setBounds = vi.fn();
  isDestroyed = () => this.gone;
  constructor(readonly options: object = {}) {
    super();
    windows.push(this);
  }

  close(): void {
    this.gone = true;
    this.emit('closed');
  }
}

vi.mock('electron', () => ({
  app: { isPackaged: true },
  BrowserWindow: function(options: object) {
    return new FakeWindow(options);
  },
  desktopCapturer: { getSources },
  ipcMain: {},
  screen: { getPrimaryDisplay: () => ({ workAreaSize: { width: 1600, height: 860 } }) },
}));

const source = (id: string, name: string) => ({ id, name, thumbnail: { toDataURL: () => `data:${id}` } });
let main: FakeWindow;
let service: GameRecognitionService;
let warn: ReturnType<typeof vi.spyOn>;

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'log').mockImplementation(() => {});
  warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  getSources.mockReset().mockResolvedValue([source('w1', 'Mail'), source('w2', 'Star Racer II')]);
  windows.length = 0;
  main = new FakeWindow();
  service = new GameRecognitionService(main as never);
});
afterEach(() => {
  service.dispose();
  vi.useRealTimers();
  vi.restoreAllMocks();
});

const sentTo = (window: FakeWindow) => window.webContents.send.mock.calls;

test('a recognition without a source fails and leaves nothing running; with one, frames come at the asked rate', async () => {
  expect(() => service.startRecognition()).toThrow('未设置目标捕获源');
  expect(service.isRecognitionRunning()).toBe(false);

  service.setTargetSource((await service.findGameWindow('star racer'))!.id);
  service.startRecognition();
  service.startCapture();
  expect(warn.mock.calls).toEqual([['捕获已在运行']]);
  await vi.advanceTimersByTimeAsync(1000);
  const frame = { sourceId: 'w2', sourceName: 'Star Racer II', image: 'data:w2', timestamp: expect.any(Number) };
  expect(sentTo(main)).toEqual([['game-recognition:started'], ...new Array(5).fill(['screen-capture:frame', frame])]);

  for (const refused of [0, 61, NaN])
    expect(() => service.setFrameRate(refused)).toThrow('FPS must be between 1 and 60');
  service.setFrameRate(60);
  service.setFrameRate(1);
  await vi.advanceTimersByTimeAsync(2000);
  expect(sentTo(main)).toHaveLength(8);

  service.stopRecognition();
  await vi.advanceTimersByTimeAsync(2000);
  expect(sentTo(main).slice(8)).toEqual([['game-recognition:stopped']]);
});

test('a game that has closed, or a failing system, ends no capture', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  service.setTargetSource('w2');
  service.startCapture();
  getSources.mockResolvedValueOnce([source('w1', 'Mail')]).mockRejectedValueOnce(new Error('busy'));
  await vi.advanceTimersByTimeAsync(600);
  expect(warn.mock.calls).toEqual([['未找到目标捕获源']]);
  expect(sentTo(main)).toHaveLength(1);
});

test('one clear overlay covers the work area, lets presses through and goes with the service', () => {
  const overlay = service.createOverlay() as unknown as FakeWindow;
  expect(service.createOverlay({ width: 10 })).toBe(overlay);
  expect(overlay.options).toMatchObject({
    x: 0,
    y: 0,
    width: 1600,
    height: 860,
    transparent: true,
    focusable: false,
    alwaysOnTop: true,
  });
  expect(overlay.setIgnoreMouseEvents.mock.calls).toEqual([[true, { forward: true }]]);
  expect(overlay.loadFile).toHaveBeenCalledWith(expect.stringMatching(/index\.html$/), { hash: '/overlay' });

  service.sendGameState({ health: 3 });
  for (const window of [main, overlay])
    expect(sentTo(window)).toEqual([['game-recognition:state-update', { health: 3 }]]);

  service.dispose();
  expect(overlay.gone).toBe(true);
  expect(service.overlayManager.isActive()).toBe(false);
  expect(service.createOverlay({ clickThrough: false })).not.toBe(overlay);
});
