import type { Table } from 'dexie';
import type { ProductItems } from '.';

/** The first versions kept a product's lists as texts. Nothing when there is no list to be read. */
function parseOldList<Item>(name: string, isItem: (value: unknown) => value is Item): Item[] | undefined {
  try {
    const list: unknown = JSON.parse(localStorage.getItem(name) ?? 'null');
    return Array.isArray(list) ? list.filter(isItem) : undefined;
  } catch {
    return undefined;
  }
}

/** Gives a product the list that an older version left, unless it has one in the table already. */
export async function moveOldList<Item>(
  table: Table<ProductItems<Item>, number>,
  productId: number,
  name: string,
  isItem: (value: unknown) => value is Item,
): Promise<void> {
  const items = parseOldList(name, isItem);
  if (!items) return;
  const moved = await table.db.transaction('rw', table, async () => {
    if (await table.get(productId)) return false;
    await table.put({ productId, items, updatedAt: Date.now() });
    return true;
  });
  if (moved) localStorage.removeItem(name);
}
