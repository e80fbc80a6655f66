import type { Page } from 'playwright-core';

/** Every record of a table of the program's database. */
export const stored = <Record>(page: Page, table: string) =>
  page.evaluate((name) =>
    new Promise<unknown[]>((resolve) => {
      const opening = indexedDB.open('keyboard-devices');
      opening.onsuccess = () => {
        const reading = opening.result.transaction(name).objectStore(name).getAll();
        reading.onsuccess = () => {
          opening.result.close();
          resolve(reading.result);
        };
      };
    }), table) as Promise<Record[]>;
