import type { Area } from '@shared/keyboard';
import { type Change, dropNotes } from './change';

/** Changes of one area, the oldest first. */
export interface AreaChanges {
  area: Area;
  /** In which of its own profiles the keyboard was changed, as far as it tells. */
  profile?: number;
  changes: readonly Change[];
}

/**
 * Changes that failed, or that are useless without another change that failed. They shall not stay: those of a profile that
 * is not in use any more wait until it is in use again.
 */
export class Unwanted {
  all: readonly AreaChanges[] = [];

  find(area: Area, profile?: number) {
    return this.all.find((one) => one.area === area && one.profile === profile);
  }

  /** A turn adds its newest change first: so each goes before the last added. */
  add({ area, profile, changes }: AreaChanges) {
    const present = this.find(area, profile);
    const joined = { area, profile, changes: [...changes, ...present?.changes ?? []] };
    this.all = [...this.all.filter((one) => one !== present), joined];
  }

  /** These changes have been taken back, or their profile is gone. */
  remove(done: AreaChanges) {
    this.all = this.all.filter((one) => one !== done);
    for (const change of done.changes) dropNotes({ [done.area]: change });
  }

  clear() {
    for (const one of this.all) this.remove(one);
  }
}
