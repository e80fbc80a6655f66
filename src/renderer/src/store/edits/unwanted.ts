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
 * Changes of a keyboard that failed, or are useless without another one that failed. They shall not stay: those of a
 * profile that is not in use any more wait until it is again.
 */
export class Unwanted {
  all: readonly AreaChanges[] = [];

  find(area: Area, profile?: number) {
    return this.all.find((one) => one.area === area && one.profile === profile);
  }

  /** Of a turn's changes the newest is taken back first, and so comes here first. */
  add({ area, profile, changes }: AreaChanges) {
    const present = this.find(area, profile);
    const joined = { area, profile, changes: [...changes, ...present?.changes ?? []] };
    this.all = [...this.all.filter((one) => one !== present), joined];
  }

  /** It is taken back, or its profile is gone. */
  remove(done: AreaChanges) {
    this.all = this.all.filter((one) => one !== done);
    for (const change of done.changes) dropNotes({ [done.area]: change });
  }

  clear() {
    for (const one of this.all) this.remove(one);
  }
}
