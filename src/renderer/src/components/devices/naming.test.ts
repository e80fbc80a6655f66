/*
 * Checks the numbering of devices that share a name, and which showcase colour wins among a locked
 * choice, a colour pointed at and a stored one.
 */
import { expect, test } from 'vitest';
import type { ShowcaseImageVariant } from '@/data/deviceConfig';
import { getPreviewDeviceLabel } from './deviceLabel';
import { resolveDeviceShowcaseVariant } from './showcase';

test('devices with one name are numbered from the second on', () => {
  const all = ['K', 'K', 'L', 'K', ''].map((productName) => ({ productName, productId: 12913 }));
  expect(all.map((device, index) => getPreviewDeviceLabel(device, index, all)))
    .toEqual(['K', 'K (#2)', 'L', 'K (#3)', 'Device 12913']);
});

// In the last row the stored id matches no variant, so normalizing replaces it with the first one,
// 'black', although the choice is locked.
test.each([
  [{}, undefined, 'black'],
  [{ locked: false, variantId: 'white' }, undefined, 'white'],
  [{ locked: false, variantId: 'white' }, 'black', 'black'],
  [{ locked: true, variantId: 'white' }, 'black', 'white'],
  [{ locked: true, variantId: 'no longer made' }, undefined, 'black'],
])('stored %o and pointing at %s show %s', (stored, pointed, shown) => {
  const variants = ['black', 'white'].map((id) => ({ id })) as ShowcaseImageVariant[];
  expect(resolveDeviceShowcaseVariant(variants, stored, pointed)?.id).toBe(shown);
});
