/*
 * Tries the measuring modes, and the light conflicts that precede them, on simulated keyboards.
 * Most checks compare what the store shows with the mode the keyboard itself is in, since a lost
 * or refused answer can drive the two apart. start() plugs in and opens a keyboard and creates
 * fresh modes for a test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { open, plugIn, rack } from '../../../../../../../tests/support/deviceLayer';
import { deviceManager } from '@/apis/hid';
import {
  endLeftModes,
  getActiveDevice,
  noteMode,
  useActiveDeviceStore,
  isPreviewing,
  usePreviewDeviceStore,
} from '@/store/activeDevice';
import { stopLightUsers, useLightStore } from '@/store/device';
import { deferred } from '@shared/promises';
import { createAxisModes } from './axisModes';
import { buildAxisLightConflictLabels } from './lightConflict';

/**
 * Faults are tied to a command by its number, so a test can spoil one exchange and leave the
 * others alone.
 */
const CALIBRATE = 0x37;
const TEST = 0x36;
const names = ['music', 'preview'];

beforeEach(() => {
  for (const level of ['log', 'info', 'warn', 'error'] as const) vi.spyOn(console, level).mockImplementation(() => {});
  // createAxisModes shows its marks in animation frames. Timers do their work here, and
  // clearTimeout fits the ids that setTimeout returns.
  vi.stubGlobal('requestAnimationFrame', (draw: () => void) => setTimeout(draw));
  vi.stubGlobal('cancelAnimationFrame', clearTimeout);
});

afterEach(() => {
  // A test with the right outcome still fails if its keyboard noted a violation on the way.
  expect(rack.keyboards.flatMap(({ violations }) => violations)).toEqual([]);
  for (const one of rack.keyboards) one.unplug();
});

async function start() {
  const keyboard = plugIn();
  await open(keyboard);
  const modes = createAxisModes();
  const readings: string[] = [];
  modes.follow((slot, value) => readings.push(`${slot}=${value}`));
  // shown is a function because the store replaces its state at a change: an object kept from the
  // start would be out of date.
  return { keyboard, modes, readings, shown: () => modes.store.getState() };
}

test('of two modes that are asked for at once the last one holds, and they never run together', async () => {
  const { keyboard, modes, shown } = await start();
  // Each act compares modes when its turn comes, not when it is asked for. So none of the four is
  // passed over, and each one after the first ends the mode before it.
  await Promise.all([
    modes.start('calibration'),
    modes.start('travelTest'),
    modes.start('calibration'),
    modes.start('travelTest'),
  ]);
  expect([shown().mode, keyboard.sensors.mode, shown().isChanging]).toEqual(['travelTest', 'travelTest', false]);
  // The calibration does begin here, between the other two acts, and leave then ends it.
  await Promise.all([modes.stop('travelTest'), modes.start('calibration'), modes.leave()]);
  expect([shown().mode, keyboard.sensors.mode, modes.isBusy()]).toEqual(['idle', null, false]);
});

test('only the keyboard in the mode is listened to, and a mode begins without the values of the last one', async () => {
  const { keyboard, modes, readings, shown } = await start();
  await modes.start('calibration');
  keyboard.hold(4);
  // The report comes under another id, so listen drops it before reading it, and the marks stay at
  // [4].
  deviceManager.notifyData('another keyboard', new DataView(Uint8Array.of(7, 9, 0x24).buffer));
  await expect.poll(() => [...shown().calibrated]).toEqual([4]);
  // Half of a value comes, and then another mode.
  keyboard.send('sync', Uint8Array.of(7, 4, 0xc5));
  // A new mode gets its own half packet state. Kept over, the half from the calibration could join
  // the first value of the test.
  await modes.start('travelTest');
  keyboard.hold(4, 2);
  await expect.poll(() => readings.at(-1)).toBe('4=2');
  expect(shown().calibrated.size).toBe(0);
});

test('a test that has ended for a calibration that fails is shown as ended', async () => {
  const { keyboard, modes, shown } = await start();
  await modes.start('travelTest');
  keyboard.faults.add({ act: 'refuse', command: CALIBRATE });
  // The test is stopped and the store put to rest before the calibration is tried, so the refusal
  // leaves idle and not the test.
  await modes.start('calibration');
  expect([shown().mode, keyboard.sensors.mode]).toEqual(['idle', null]);
  await modes.start('calibration');
  keyboard.faults.add({ act: 'silent', command: CALIBRATE });
  // No answer comes to this stop. end() rests all the same, or the page would be stuck in the
  // mode.
  await modes.stop('calibration');
  expect(shown().mode).toBe('idle');
});

test('a page that is left while music still ends leaves no mode behind', async () => {
  const { keyboard, modes, shown } = await start();
  const silence = deferred<void>();
  // The start waits in its place in the line for the silence, and leave queues behind it. It looks
  // for the running mode when its turn comes, so it finds the calibration that began meanwhile.
  const acts = [modes.start('calibration', () => silence.promise), modes.leave()];
  silence.resolve();
  await Promise.all(acts);
  expect([shown().mode, keyboard.sensors.mode, modes.isBusy()]).toEqual(['idle', null, false]);
});

test('a keyboard whose answer is lost is not left in the mode that it began', async () => {
  const { keyboard, modes, shown } = await start();
  keyboard.faults.add({ act: 'late', command: CALIBRATE });
  await modes.start('calibration');
  expect(shown().mode).toBe('idle');
  // begin sends the stop without waiting for it, so the keyboard may leave the mode a little after
  // start has returned; hence the poll.
  await expect.poll(() => keyboard.sensors.mode).toBe(null);
});

test('a mode that is begun while the one of the page before still ends goes on', async () => {
  const { keyboard, modes, shown } = await start();
  const device = getActiveDevice()!;
  // A localStorage in memory, which gives null for a name it does not hold, as a browser does.
  const held = new Map<string, string>();
  vi.stubGlobal('localStorage', {
    getItem: (name: string) => held.get(name) ?? null,
    setItem: (name: string, value: string) => held.set(name, value),
    removeItem: (name: string) => held.delete(name),
  });
  // The note says that a page before this one left a mode on the device. The delay keeps its
  // ending under way while the calibration is asked for, and that ending must not take the new
  // mode with it.
  noteMode('measuring', device);
  keyboard.faults.add({ act: 'delay', ms: 20, command: TEST });
  await Promise.all([endLeftModes(device), modes.start('calibration')]);
  expect([shown().mode, keyboard.sensors.mode]).toEqual(['calibration', 'calibration']);
});

test('music and a preview of this keyboard are in the way; then the music ends and the preview waits, here alone', async () => {
  await start();
  const preview = usePreviewDeviceStore.getState();
  preview.registerPreviewDevice('another keyboard');
  // A preview of a keyboard that is not the connected one is no conflict.
  expect(buildAxisLightConflictLabels(names)).toEqual([]);
  preview.registerPreviewDevice(useActiveDeviceStore.getState().connectedDeviceId!);
  useLightStore.getState().setOpenMusicService(true);
  expect(buildAxisLightConflictLabels(names)).toEqual(names);
  // One call clears both conflicts of the connected keyboard, and the other keyboard's preview
  // must survive it.
  await stopLightUsers();
  expect(useLightStore.getState().openMusicService).toBe(false);
  expect(isPreviewing('another keyboard')).toBe(true);
  expect(buildAxisLightConflictLabels(names)).toEqual([]);
});
