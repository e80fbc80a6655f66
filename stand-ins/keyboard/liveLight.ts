/** A real keyboard falls back to its own effect soon after the frames stop. */
const SHOWN_FOR = 1000;

/** The colours streamed from outside. They change nothing in the keyboard's memory. */
export class LiveLight {
  frames = 0;
  /** R, G, B of each light as last received. */
  readonly colours: number[] = [];
  /** How many frames without a gap ended at each length. */
  private readonly lengths = new Map<number, number>();
  private reached = 0;
  private hasGap = false;
  private starts: number[] = [];
  private lastPacket = -Infinity;

  take(address: number, bytes: readonly number[], now = performance.now()): void {
    this.lastPacket = now;
    if (address === 0) this.begin(now);
    this.hasGap ||= address !== this.reached;
    this.reached = address + bytes.length;
    bytes.forEach((byte, at) => {
      this.colours[address + at] = byte;
    });
  }

  /** Frames that came without a gap and are as long as the longest. */
  get whole(): number {
    const longest = Math.max(this.reached, ...this.lengths.keys());
    const current = this.frames > 0 && !this.hasGap && this.reached === longest ? 1 : 0;
    return (this.lengths.get(longest) ?? 0) + current;
  }

  perSecond(now = performance.now()): number {
    return this.starts.filter((start) => start > now - 1000).length;
  }

  isShown(now = performance.now()): boolean {
    return now - this.lastPacket < SHOWN_FOR;
  }

  private begin(now: number): void {
    if (this.frames > 0 && !this.hasGap) this.lengths.set(this.reached, (this.lengths.get(this.reached) ?? 0) + 1);
    this.frames++;
    this.starts = [...this.starts.filter((start) => start > now - 1000), now];
    this.reached = 0;
    this.hasGap = false;
  }
}
