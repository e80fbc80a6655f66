import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { state } from '../state';
import { MainScreenCapture } from './MainScreenCapture';

const { getSources } = vi.hoisted(() => ({ getSources: vi.fn() }));
vi.mock('electron', () => ({ desktopCapturer: { getSources }, ipcMain: {} }));

const sent = vi.fn();
const windowOf = () => ({ isDestroyed: () => false, webContents: { send: sent } }) as never;
const picture = { getSize: () => ({ width: 1, height: 1 }), toBitmap: () => Buffer.from([10, 20, 30, 255]) };

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'log').mockImplementation(() => {});
  getSources.mockReset().mockResolvedValue([{ thumbnail: picture }]);
  sent.mockClear();
  state.mainWindow = windowOf();
});
afterEach(() => vi.useRealTimers());

test('small pictures come at the asked pace, red first, and one at a time', async () => {
  const capture = new MainScreenCapture();
  capture.start(state.mainWindow!);
  capture.start(state.mainWindow!, { sampleWidth: 4, frameRate: 1 });
  await vi.advanceTimersByTimeAsync(100);
  expect(getSources.mock.calls).toEqual(
    new Array(2).fill([{ types: ['screen'], thumbnailSize: { width: 160, height: 100 } }]),
  );
  expect(sent).toHaveBeenLastCalledWith('screen-capture:frame-data', {
    data: Buffer.from([30, 20, 10, 255]),
    width: 1,
    height: 1,
  });

  capture.updateConfig({ sampleWidth: 80, frameRate: 30 });
  await vi.advanceTimersByTimeAsync(33);
  expect(getSources).toHaveBeenLastCalledWith(expect.objectContaining({ thumbnailSize: { width: 80, height: 100 } }));

  let answer = (_sources: object[]) => {};
  getSources.mockReturnValue(new Promise((resolve) => {
    answer = resolve;
  }));
  await vi.advanceTimersByTimeAsync(330);
  expect(getSources).toHaveBeenCalledTimes(4);
  capture.stop();
  answer([{ thumbnail: picture }]);
  await vi.advanceTimersByTimeAsync(330);
  expect([getSources, sent].map(({ mock }) => mock.calls.length)).toEqual([4, 3]);
});

test('a window that came later gets nothing, and a failure ends nothing', async () => {
  const capture = new MainScreenCapture();
  getSources.mockResolvedValueOnce([]).mockRejectedValueOnce(new Error('no'));
  capture.start(state.mainWindow!, { frameRate: 10 });
  await vi.advanceTimersByTimeAsync(300);
  expect(sent).toHaveBeenCalledTimes(1);
  state.mainWindow = windowOf();
  await vi.advanceTimersByTimeAsync(300);
  expect(sent).toHaveBeenCalledTimes(1);
  capture.stop();
});
