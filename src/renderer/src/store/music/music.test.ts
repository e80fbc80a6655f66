/*
 * Runs the music store against an in-memory IndexedDB, so that saving and loading go through the
 * real storage code. Each test starts with an empty table and the store's initial state, then
 * changes settings through the store and reads them back from it or from the table.
 */
import 'fake-indexeddb/auto';
import { beforeEach, expect, test } from 'vitest';
import { db } from '@/store/database';
import { paramOf, useMusicStore } from '.';

const music = () => useMusicStore.getState();
beforeEach(async () => {
  await db.musicSettings.clear();
  // The store is one for the whole module: without this, the model and mode of the last test would
  // leak into the next.
  useMusicStore.setState(useMusicStore.getInitialState());
});

test('changes made at once are all kept, each with its mode and keyboard model', async () => {
  await music().load(12924);
  music().setParam('heartColor', '#000001');
  music().setParam('themeColor', 'neon-fire');
  music().chooseMode('waveform');
  music().setParam('themeColor', 'neon-blue');
  const musicModeSettings = {
    centralBeatBars: { heartColor: '#000001', themeColor: 'neon-fire' },
    waveform: { themeColor: 'neon-blue' },
  };
  // The setters return before their writes are done, so the record has to be polled for.
  await expect.poll(() => db.musicSettings.get(12924)).toMatchObject({ musicMode: 'waveform', musicModeSettings });
  // Forgets everything in memory, so what follows can only come from the database.
  useMusicStore.setState(useMusicStore.getInitialState());
  await music().load(12924);
  expect(music()).toMatchObject({ musicMode: 'waveform', musicModeSettings });
  // The waveform mode has no heart colour of its own: '#000001' belongs to centralBeatBars, so the
  // default answers.
  expect([paramOf(music(), 'themeColor'), paramOf(music(), 'heartColor')]).toEqual(['neon-blue', '#ff2d55']);
});

test('another keyboard model begins with its own settings', async () => {
  await music().load(12819);
  music().chooseMode('heartJumping');
  music().setParam('heartColor', '#10f020');
  await music().load(12924);
  expect([music().musicMode, paramOf({ ...music(), musicMode: 'heartJumping' }, 'heartColor')]).toEqual([
    'centralBeatBars',
    '#ff2d55',
  ]);
});

test('a choice made while the record is still being read stays, and so does the rest of the record', async () => {
  await db.musicSettings.put({
    productId: 12924,
    musicMode: 'soundWave',
    musicModeSettings: { waveform: { brightness: 50 } },
    updatedAt: 1,
  });
  const loading = music().load(12924);
  // load() finds the mode changed after its read and reads again, which brings the stored
  // brightness of 50.
  music().chooseMode('waveform');
  await loading;
  expect([music().musicMode, paramOf(music(), 'brightness')]).toEqual(['waveform', 50]);
});

test('stored nonsense is read as the default', async () => {
  // NaN passes a typeof check as a number and needs its own test; 7 and '9' fail by type.
  const musicModeSettings = { centralBeatBars: { brightness: Number.NaN, heartColor: 7, smoothness: '9' } } as never;
  await db.musicSettings.put({ productId: 12924, musicMode: 'wave', musicModeSettings, updatedAt: 1 });
  await music().load(12924);
  const values = (['brightness', 'heartColor', 'smoothness'] as const).map((name) => paramOf(music(), name));
  expect([music().musicMode, ...values]).toEqual(['centralBeatBars', 100, '#ff2d55', 100]);
});
