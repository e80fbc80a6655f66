/** What was there before when the new value says the same: screens draw nothing again for it. */
export const unchanged = <T>(before: T, now: T): T => (JSON.stringify(before) === JSON.stringify(now) ? before : now);
