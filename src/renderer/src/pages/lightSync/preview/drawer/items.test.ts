/*
 * Checks the filters on four items of the user, and that names are the same only when id, type and
 * scope agree. Each row changes the neutral filters and gives the ids that remain, joined into one
 * string.
 */
import { expect, test } from 'vitest';
import { type DrawerItem, type Filters, filterItems, isFiltered, isSame } from './items';

const item = (id: string, name: string | undefined, category?: number, isFromNet?: boolean): DrawerItem => ({
  id,
  type: 'material',
  scope: 'user',
  isFromNet,
  data: { id, name, category, mode: 'imperative' } as never,
});
/**
 * Only the second is marked as from the network; the others have no mark and count as the user's
 * own, hence 134.
 */
const items = [item('1', 'Low Tide', 3), item('2', 'kick drum', 1, true), item('3', undefined, 2), item('4', 'Old')];
const none: Filters = { type: 'all', source: 'all', search: '' };

test.each<[Partial<Filters>, string]>([
  [{}, '1234'],
  [{ type: 'spectrum' }, '2'],
  [{ type: 'ambient' }, '1'],
  [{ source: 'network' }, '2'],
  [{ source: 'user' }, '134'],
  [{ search: 'TIDE' }, '1'],
  [{ search: '   ' }, '1234'],
  [{ search: 'k d' }, '2'],
  [{ type: 'screen', source: 'network' }, ''],
])('%j leaves %s', (filters, ids) => {
  expect(filterItems(items, { ...none, ...filters }).map(({ id }) => id).join('')).toBe(ids);
  // Holds because each filter in the table drops something; a row that filtered and still left all
  // four would fail here.
  expect(isFiltered({ ...none, ...filters })).toBe(ids !== '1234');
});

test('a preset and a material may share their id', () => {
  expect(isSame({ id: '1', type: 'preset', scope: 'user' }, items[0])).toBe(false);
  expect(isSame({ id: '1', type: 'material' }, items[0])).toBe(false);
  expect(isSame({ id: '1', type: 'material', scope: 'user' }, items[0])).toBe(true);
});
