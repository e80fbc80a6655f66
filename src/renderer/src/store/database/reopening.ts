import Dexie from 'dexie';

/** Waiting steps could otherwise try without end. */
const REST_MS = 1000;

/** The library gives a database up for good that did not open, as while the disk is full: this one is opened again. */
export class ReopeningDatabase extends Dexie {
  override open() {
    return super.open().catch((error) => {
      setTimeout(() => this.close({ disableAutoOpen: false }), REST_MS);
      throw error;
    });
  }
}
