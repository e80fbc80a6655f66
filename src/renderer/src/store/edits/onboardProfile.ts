import { getCurrentOnboardIndex } from '@/apis/areas';
import type { IHIDDevice } from '@/apis/hid';
import { UnreadableError } from './errors';

/**
 * Counts how often everything on an opened keyboard may have been replaced. A new generation begins when another of its
 * profiles is chosen, or the keyboard is reset: by the program or by hand, which the keyboard reports.
 */
export type Generation = number;

/** Stands for an unknown generation: only its bytes tell whether an area is still the one that was changed. */
export const UNKNOWN_GENERATION: Generation = -1;

/**
 * Tells which of its own profiles a keyboard uses. Keyboards also report, late, a profile that the program has chosen. That
 * begins a new generation with the same profile: so the keyboard is asked in each generation.
 */
export class OnboardProfile {
  /** The present generation. */
  generation: Generation = 0;
  /** The profile in use, as the keyboard last told; missing until it is asked. */
  profile?: number;
  private checkedIn: Generation = 0;
  /** The generation in which another profile was last found. */
  private replacedIn: Generation = -1;
  /** The profile that was in use before that generation. */
  private former?: number;

  /** `onReplaced` is called as soon as another profile is found, which can be before the keyboard reports it. */
  constructor(private readonly device: IHIDDevice, private readonly onReplaced: () => void) {}

  isChecked() {
    return this.checkedIn === this.generation;
  }

  /** The profile that was in use in this generation, as far as it is remembered. */
  profileAt(generation: Generation) {
    return generation < this.replacedIn ? this.former : this.profile;
  }

  /** The profile in use. Where the keyboard refuses to tell, the last one that it has told; 0 when it never did. */
  async readProfile(): Promise<number> {
    const { generation } = this;
    const { bytes: [profile], unreadable } = await getCurrentOnboardIndex(this.device);
    const isTold = !unreadable.some(([from]) => from === 0);
    if (!isTold && this.profile !== undefined) return this.profile;
    if (isTold && profile !== (this.profile ?? profile)) {
      this.onReplaced();
      this.replacedIn = this.generation = Math.max(this.generation, this.checkedIn + 1);
      this.former = this.profile;
    }
    // If another generation began during the question, its profile may have been chosen after the answer.
    this.checkedIn = generation;
    if (isTold) this.profile = profile;
    return profile;
  }

  /** Whether another profile was chosen on the keyboard since this generation. */
  async wasReplaced(since: Generation): Promise<boolean> {
    await this.check();
    return since < this.replacedIn;
  }

  /** The profile in use, for certain: the keyboard is asked if it was not yet asked in this generation. */
  async settledProfile(): Promise<number | undefined> {
    if (this.profile === undefined) await this.readProfile();
    await this.check();
    return this.profile;
  }

  /** A keyboard that has told its profile before, and now refuses, may use any. */
  private async check() {
    if (this.isChecked()) return;
    const { checkedIn } = this;
    await this.readProfile();
    if (this.checkedIn === checkedIn) throw new UnreadableError('The keyboard does not tell which profile it uses');
  }
}
