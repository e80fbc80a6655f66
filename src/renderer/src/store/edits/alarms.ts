import { getCurrentOnboardIndex } from '@/apis/areas';
import type { IHIDDevice } from '@/apis/hid';
import { UnreadError } from './errors';

/**
 * A moment in the life of an opened keyboard. The next one begins with an alarm: from then on everything on the keyboard
 * may be another, since a profile was chosen there, or it was reset.
 */
export type Moment = number;

/** In place of one that nobody knows: whether an area is still the one that was changed, its contents must tell. */
export const UNSURE: Moment = -1;

/**
 * An alarm also comes, late, for what the program itself has chosen. So it does not say that the profile is another one:
 * the keyboard is asked after each.
 */
export class Alarms {
  /** The present one. */
  moment: Moment = 0;
  /** Which of its own profiles the keyboard uses; missing until it is asked. */
  profile?: number;
  private checked: Moment = 0;
  /** When another profile came last. */
  private replacedAt: Moment = -1;
  /** The profile before that. */
  private former?: number;

  /** `onReplaced` is called as soon as another profile is found, which can be before the alarm comes. */
  constructor(private readonly device: IHIDDevice, private readonly onReplaced: () => void) {}

  areChecked() {
    return this.checked === this.moment;
  }

  /** The profile that was in use then, as far as it is remembered. */
  profileAt(moment: Moment) {
    return moment < this.replacedAt ? this.former : this.profile;
  }

  /** Where the keyboard refuses to tell, the last one that it has told; 0 when it never did. */
  async readProfile(): Promise<number> {
    const { moment } = this;
    const { bytes: [profile], unread } = await getCurrentOnboardIndex(this.device);
    const isTold = !unread.some(([from]) => from === 0);
    if (!isTold && this.profile !== undefined) return this.profile;
    if (isTold && profile !== (this.profile ?? profile)) {
      this.onReplaced();
      this.replacedAt = this.moment = Math.max(this.moment, this.checked + 1);
      this.former = this.profile;
    }
    // One that came meanwhile may be about what comes after the answer.
    this.checked = moment;
    if (isTold) this.profile = profile;
    return profile;
  }

  /** Whether another profile was chosen on the keyboard since. */
  async wasReplaced(since: Moment): Promise<boolean> {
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
    if (this.areChecked()) return;
    const { checked } = this;
    await this.readProfile();
    if (this.checked === checked) throw new UnreadError('The keyboard does not tell which profile it uses');
  }
}
