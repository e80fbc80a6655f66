/*
 * Checks the page's database against an in-memory IndexedDB: the upgrade from an older version,
 * and the recovery after opening was refused. Both tests get the same module instance, and the
 * second goes on with the database that the first has opened.
 */
import 'fake-indexeddb/auto';
import Dexie from 'dexie';
import { expect, test, vi } from 'vitest';

test('a database of version 5 keeps its records and gets the tables that it lacks', async () => {
  const old = new Dexie('keyboard-devices');
  old.version(5).stores({
    devices: 'id, updatedAt',
    materials: 'id, createdAt',
    userPreferences: 'id, updatedAt',
    devicePositions: 'deviceId, updatedAt',
    presetParams: 'presetId, updatedAt',
    musicSettings: 'productId, updatedAt',
  });
  await old.table('musicSettings').put({ productId: 12924, musicMode: 'wave' });
  old.close();

  // Imported here and not at the top, so that the old database is complete before the current one
  // opens.
  const { db } = await import('.');
  await db.open();
  expect(db.verno).toBe(9);
  expect(await db.table('musicSettings').get(12924)).toEqual({ productId: 12924, musicMode: 'wave' });
  expect(db.tables.map(({ name }) => name).sort()).toEqual([
    'compareKeysSettings',
    'customKeysSettings',
    'devicePositions',
    'deviceProfileMeta',
    'deviceProfiles',
    'devices',
    'hongKeysSettings',
    'materials',
    'musicSettings',
    'presetParams',
    'userPreferences',
  ]);
  // A query on an index that doesn't exist would be rejected, so a count of 0 proves the index
  // too.
  expect(await db.deviceProfiles.where('scopeKey').equals('pid:1').count()).toBe(0);
});

test('a database that the browser closed on a full disk is written again when there is room', async () => {
  const { db } = await import('.');
  const save = () => db.musicSettings.put({ productId: 1 } as never).then(() => 'saved', () => 'refused');
  expect(await save()).toBe('saved');
  const opening = vi.spyOn(indexedDB, 'open').mockImplementation(() => {
    throw new DOMException('full', 'UnknownError');
  });
  // Leaves automatic opening on, so the next write tries to open the database again and meets the
  // failing mock.
  db.close({ disableAutoOpen: false });
  for (let attempt = 0; attempt < 5; attempt++) expect(await save()).toBe('refused');
  opening.mockRestore();
  // Asked repeatedly, because the first write after the recovery need not succeed at once.
  await expect.poll(save, { timeout: 3000 }).toBe('saved');
});
