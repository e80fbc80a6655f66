/*
 * Puts the two preview stores through one sequence of calls against an in-memory IndexedDB, which
 * has to be in place before the database is opened. The steps build on each other: what one leaves
 * in the tables is what the next one reads, replaces or clears.
 */
import 'fake-indexeddb/auto';
import { expect, test } from 'vitest';
import { devicePositionService, userPreferenceService as preferences } from '.';

test('one last thing is remembered, beside the parameters of every preset', async () => {
  expect(await preferences.getLastMaterial()).toBeNull();
  await preferences.saveLastMaterial({ id: 'm1', name: 'Tide' } as never);
  // Both kinds share one row, so the preset replaces the material whole, and its missing
  // parameters become an empty object.
  await preferences.saveLastPreset('p1');
  expect(await preferences.getLastMaterial()).toEqual(
    {
      id: 'last_material',
      materialType: 'imperative',
      materialId: 'p1',
      presetId: 'p1',
      params: {},
      updatedAt: expect.any(Number),
    },
  );
  await preferences.savePresetParams('p1', { speed: 1 });
  await preferences.savePresetParams('p1', { speed: 2 });
  await preferences.clearLastMaterial();
  // Clearing twice is no error.
  await preferences.clearLastMaterial();
  expect([await preferences.getLastMaterial(), await preferences.getAllPresetParams()]).toEqual([
    null,
    new Map([['p1', { speed: 2 }]]),
  ]);

  const place = { x: 1, y: 2, scaleX: 3, scaleY: 4 };
  await devicePositionService.saveDevicePosition('usb:1', place);
  expect([
    await devicePositionService.getDevicePosition('usb:1'),
    await devicePositionService.getDevicePosition('usb:2'),
  ])
    .toEqual([place, null]);
  await devicePositionService.clearAllDevicePositions();
  expect(await devicePositionService.getDevicePosition('usb:1')).toBeNull();
});
