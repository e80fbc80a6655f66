import 'fake-indexeddb/auto';
import Dexie from 'dexie';
import { expect, test } from 'vitest';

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
  expect(await db.deviceProfiles.where('scopeKey').equals('pid:1').count()).toBe(0);
});
