export interface Stroke {
  slots: readonly number[];
  /** How long a key takes to go down and up. */
  ms: number;
  /** How much later than the one before it each key begins. */
  apart: number;
  times: number;
}

/** A hand moves on so often, and the keyboard reports it. */
const STEP = 2;
/** A key stays at the bottom for a part of its way. */
const PRESSED_HARDER = 1.2;

const shareAt = (progress: number) =>
  progress <= 0 || progress >= 1 ? 0 : Math.min(1, PRESSED_HARDER * Math.sin(Math.PI * progress));

/** Moves keys smoothly down and up: `move` gets the share of its way that each of them has gone. Ends early with a no. */
export async function play(
  { slots, ms, apart, times }: Stroke,
  move: (keys: { slot: number; share: number }[]) => boolean,
): Promise<void> {
  const start = performance.now();
  const end = ms * times + apart * (slots.length - 1);
  const moving = new Set<number>();
  for (let at = 0; at < end;) {
    await new Promise((resolve) => {
      setTimeout(resolve, STEP);
    });
    // Timers are late now and then; the keyboard leaves no step out.
    for (const now = performance.now() - start; at < Math.min(now, end);) {
      at += STEP;
      const keys = slots.flatMap((slot, place) => {
        const since = at - place * apart;
        const share = since < ms * times ? shareAt((since % ms) / ms) : 0;
        if (!share && !moving.has(slot)) return [];
        if (share) moving.add(slot);
        else moving.delete(slot);
        return [{ slot, share }];
      });
      if (keys.length && !move(keys)) return;
    }
  }
  if (moving.size) move([...moving].map((slot) => ({ slot, share: 0 })));
}
