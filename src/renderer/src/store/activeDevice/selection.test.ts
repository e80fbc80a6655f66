/*
 * Checks which keyboard is selected when a list of devices arrives, with or without an earlier
 * choice. Each row gives product ids, the chosen index if there is one, and the index expected.
 */
import { expect, test } from 'vitest';
import { syncActiveDeviceWithDeviceList, useActiveDeviceStore } from '.';

const RECEIVER = 49271;
/**
 * The position in `path` keeps two devices with the same product id apart.
 */
const listed = (productIds: readonly number[]) =>
  productIds.map((productId, at) => ({ vendorId: 1, productId, path: `${productId} ${at}` }));

test.each([
  ['on its cable before its receiver', [RECEIVER, 12924], undefined, 1],
  ['on a receiver where there is no other', [RECEIVER], undefined, 0],
  ['on the first of two cables', [12913, 12924], undefined, 0],
  ['that was chosen, also on a receiver', [RECEIVER, 12924], 0, 0],
])('the selected keyboard is the one %s', (_which, productIds, chosen, expected) => {
  const devices = listed(productIds);
  const store = useActiveDeviceStore.getState();
  store.reset();
  // The first row has the same list and ends at 1; the choice made here keeps it at 0.
  if (chosen !== undefined) store.selectDevice(String(chosen), devices[chosen]);
  syncActiveDeviceWithDeviceList(devices);
  expect(useActiveDeviceStore.getState()).toMatchObject({
    activeDeviceIndex: String(expected),
    activeDeviceInfo: devices[expected],
  });
});
