/*
 * Covers how combinations become key triplets, how they are saved without duplicates and how lists
 * move over from localStorage. The fake IndexedDB is imported first, so that it is in place before
 * the database module loads. The tests share that database: they use different product ids, except
 * that the last one needs the two entries saved earlier for product 1, so their order matters.
 */
import 'fake-indexeddb/auto';
import { beforeEach, describe, expect, it, test, vi } from 'vitest';
import { db } from '@/store/database';
import { applyCompareKeysUpdate, type ComboKeyItem, comboTriplet, ensureCompareKeysMigrated, saveComboKey } from '.';

const combo = (keydownCode: string, ...currentKey: string[]): ComboKeyItem => ({ keydownCode, currentKey });
const stored = async (productId: number) => (await db.compareKeysSettings.get(productId))?.items;

// The middle byte joins the modifiers: left control 0x01 and left alt 0x04 make 0x05. "toString"
// must be refused like any unknown name, though a lookup in a plain object would find the
// inherited method.
it.each([
  [combo('Delete', 'OFFICE_LCTRL', 'OFFICE_LALT'), [0x70, 0x05, 0x4c]],
  [combo('KeyA', 'OFFICE_RWIN'), [0x70, 0x80, 0x04]],
  [combo('ControlLeft', 'OFFICE_LALT'), [0x70, 0x04, 0x01]],
  [combo('HONG', 'OFFICE_LALT'), { text: 'toast.mainKeyNotFound' }],
  [combo('KeyA', 'toString'), { text: 'toast.modifierKeyNotFound' }],
])('%j is sent as %j', (item, triplet) => expect(comboTriplet(item)).toMatchObject(triplet));

test('a combination is in the list once, in whatever order its modifiers were chosen', async () => {
  const both = combo('KeyA', 'OFFICE_LCTRL', 'OFFICE_LSHIFT');
  const other = combo('KeyB', 'OFFICE_LCTRL');
  expect(await saveComboKey(1, both)).toBe(true);
  expect(await saveComboKey(1, other)).toBe(true);
  // Sorting gives both orders the same signature, so this counts as a duplicate.
  expect(await saveComboKey(1, combo('KeyA', 'OFFICE_LSHIFT', 'OFFICE_LCTRL'))).toBe(false);
  // The third argument is the entry to replace. Here `other` would turn into a second `both`,
  // which is refused, while an entry may replace itself.
  expect(await saveComboKey(1, both, other)).toBe(false);
  expect(await saveComboKey(1, both, both)).toBe(true);
  expect(await stored(1)).toEqual([both, other]);
  const changed = combo('KeyC', 'OFFICE_LCTRL');
  // The replacement takes the place of the old entry instead of going to the end.
  expect(await saveComboKey(1, changed, both)).toBe(true);
  expect(await stored(1)).toEqual([changed, other]);
});

test('a damaged entry keeps nobody from adding the next', async () => {
  // This entry has the same main key but no `currentKey`, so comparing it with the new one would
  // throw. It is gone after the save.
  await db.compareKeysSettings.put({ productId: 4, items: [{ keydownCode: 'KeyA' } as ComboKeyItem], updatedAt: 0 });
  const added = combo('KeyA', 'OFFICE_LCTRL');
  expect(await saveComboKey(4, added)).toBe(true);
  expect(await stored(4)).toEqual([added]);
});

describe('the list of an older version', () => {
  const texts = new Map<string, string>();
  beforeEach(() => {
    texts.clear();
    vi.stubGlobal('localStorage', {
      getItem: (name: string) => texts.get(name) ?? null,
      removeItem: (name: string) => texts.delete(name),
    });
  });
  const good = combo('KeyA', 'OFFICE_LCTRL');

  test('is moved with what is sound in it, also by the first change', async () => {
    // Only the first of the three is sound: a numeric key code and null are dropped. The update
    // then works on the moved list, and the old text is removed.
    texts.set('2_createdCompareKeys', JSON.stringify([good, { keydownCode: 4, currentKey: [] }, null]));
    await applyCompareKeysUpdate(2, (items) => [...items, combo('KeyB', 'OFFICE_LCTRL')]);
    expect(await stored(2)).toEqual([good, combo('KeyB', 'OFFICE_LCTRL')]);
    expect(texts.size).toBe(0);
  });

  test('stays where it is when it cannot be read or is not needed', async () => {
    texts.set('3_createdCompareKeys', 'no list');
    // Product 1 already has a stored list, so this text is neither merged into it nor deleted.
    texts.set('1_createdCompareKeys', JSON.stringify([good]));
    await ensureCompareKeysMigrated(3);
    await ensureCompareKeysMigrated(1);
    // Undefined means that no record was written at all, not even an empty list.
    expect(await stored(3)).toBeUndefined();
    expect(await stored(1)).toHaveLength(2);
    expect(texts.size).toBe(2);
  });
});
