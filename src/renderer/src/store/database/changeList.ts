import type { Table } from 'dexie';
import type { ProductItems } from '.';

type Content<Row> = Omit<Row, 'productId' | 'updatedAt'>;

/** Changes a product's list in one step, so that two changes never lose each other. */
export async function changeList<Row extends ProductItems<unknown>>(
  table: Table<Row, number>,
  productId: number,
  change: (row: Row) => Content<Row>,
): Promise<void> {
  await table.db.transaction('rw', table, async () => {
    const none: ProductItems<never> = { productId, items: [], updatedAt: 0 };
    const row = (await table.get(productId)) ?? (none as ProductItems<unknown> as Row);
    await table.put({ ...change(row), productId, updatedAt: Date.now() } as Row);
  });
}
