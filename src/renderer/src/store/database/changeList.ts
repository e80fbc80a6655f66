import type { Table } from 'dexie';
import type { ProductItems } from '.';

/** Changes a product's list in one step, so that two changes never lose each other. */
export async function changeList<Item>(
  table: Table<ProductItems<Item>, number>,
  productId: number,
  updater: (items: Item[]) => Item[],
): Promise<void> {
  await table.db.transaction('rw', table, async () => {
    const row = await table.get(productId);
    await table.put({ productId, items: updater(row?.items ?? []), updatedAt: Date.now() });
  });
}
