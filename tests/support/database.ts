import type { Page } from 'playwright-core';

/** Every record of a table of the program's database, or of another one. */
export const stored = <Record>(page: Page, table: string, database = 'keyboard-devices') =>
  page.evaluate(([name, from]) =>
    new Promise<unknown[]>((resolve) => {
      const opening = indexedDB.open(from!);
      opening.onsuccess = () => {
        const reading = opening.result.transaction(name!).objectStore(name!).getAll();
        reading.onsuccess = () => {
          opening.result.close();
          resolve(reading.result);
        };
      };
    }), [table, database]) as Promise<Record[]>;
