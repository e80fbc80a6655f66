import { getCurrentOnboardIndex } from '@/apis/areas';
import type { IHIDDevice } from '@/apis/hid';
import { UnreadError } from './errors';

/**
 * How often a keyboard has said that everything on it may be another: a profile chosen there, a reset. It also says so,
 * late, when the program itself wanted that, so each time it is asked for its profile.
 */
export class Alarms {
  count = 0;
  /** Which of its own profiles the keyboard uses; missing until it is asked. */
  profile?: number;
  private checked = 0;
  /** The last alarm that came with another profile. */
  private replacedAt = -1;
  /** The profile before that. */
  private former?: number;

  /** `onReplaced` is called as soon as another profile is found, which can be before the alarm comes. */
  constructor(private readonly device: IHIDDevice, private readonly onReplaced: () => void) {}

  areChecked() {
    return this.checked === this.count;
  }

  /** The profile that was in use after so many alarms, as far as it is remembered. */
  profileAt(alarms: number) {
    return alarms < this.replacedAt ? this.former : this.profile;
  }

  /** Where the keyboard refuses to tell, the last one that it has told; 0 when it never did. */
  async readProfile(): Promise<number> {
    const { count } = this;
    const { bytes: [profile], unread } = await getCurrentOnboardIndex(this.device);
    const isTold = !unread.some(([from]) => from === 0);
    if (!isTold && this.profile !== undefined) return this.profile;
    // One that came meanwhile may be about the answer, or about what comes after it.
    const isLast = count === this.count;
    if (isTold && profile !== (this.profile ?? profile)) {
      this.onReplaced();
      this.replacedAt = this.count > this.checked ? this.count : this.count + 1;
      this.count = this.replacedAt;
      this.former = this.profile;
    }
    this.checked = Math.max(this.checked, isLast ? this.count : count);
    if (isTold) this.profile = profile;
    return profile;
  }

  /** Whether another profile was chosen on the keyboard since so many alarms. */
  async wasReplaced(since: number): Promise<boolean> {
    await this.check();
    return since < this.replacedAt;
  }

  /** The profile in use, now that all alarms have been looked into. */
  async settledProfile(): Promise<number | undefined> {
    if (this.profile === undefined) await this.readProfile();
    await this.check();
    return this.profile;
  }

  /** A keyboard that has told its profile before, and now refuses, may use any. */
  private async check() {
    while (!this.areChecked()) {
      const { checked } = this;
      await this.readProfile();
      if (this.checked === checked) throw new UnreadError('The keyboard does not tell which profile it uses');
    }
  }
}
