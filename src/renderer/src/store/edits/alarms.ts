import { getCurrentOnboardIndex } from '@/apis/areas';
import type { IHIDDevice } from '@/apis/hid';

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

  constructor(private readonly device: IHIDDevice) {}

  areChecked() {
    return this.checked === this.count;
  }

  /** The profile that was in use after so many alarms, as far as it is remembered. */
  profileAt(alarms: number) {
    return alarms < this.replacedAt ? this.former : this.profile;
  }

  async readProfile(): Promise<number> {
    const { count } = this;
    const { bytes: [profile], unread } = await getCurrentOnboardIndex(this.device);
    // One that came meanwhile may be about the answer, or about what comes after it.
    const isLast = count === this.count;
    if (unread.length === 0 && profile !== (this.profile ?? profile)) {
      // It can also show before its alarm has come.
      this.replacedAt = this.count > this.checked ? this.count : this.count + 1;
      this.count = this.replacedAt;
      this.former = this.profile;
    }
    this.checked = Math.max(this.checked, isLast ? this.count : count);
    if (unread.length === 0) this.profile = profile;
    return profile;
  }

  /** Whether another profile was chosen on the keyboard since so many alarms. */
  async wasReplaced(since: number): Promise<boolean> {
    while (!this.areChecked()) await this.readProfile();
    return since < this.replacedAt;
  }

  /** The profile in use, now that all alarms have been looked into. */
  async settledProfile(): Promise<number | undefined> {
    if (this.profile === undefined) await this.readProfile();
    while (!this.areChecked()) await this.readProfile();
    return this.profile;
  }
}
