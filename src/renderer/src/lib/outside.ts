/** What the page waits for outside itself: keyboards that answer, steps of the database, pauses that are meant. */
let underWay = 0;
let begun = 0;

/** Marks such a wait. */
export function outside<T>(wait: Promise<T>): Promise<T> {
  const end = () => {
    underWay -= 1;
  };
  underWay += 1;
  begun += 1;
  wait.then(end, end);
  return wait;
}

/** Nothing was under way for so long that the work can only be waiting for itself. */
class StalledError extends Error {
  override name = 'StalledError';
}

const LOOK_MS = 1000;
const QUIET_LOOKS = 10;

/** Gives up work that waits while nothing is under way outside. However long that takes, work that does go on ends. */
export function unlessStalled<T>(work: Promise<T>, message: string): Promise<T> {
  return new Promise((resolve, reject) => {
    let seen = begun;
    let quiet = 0;
    const timer = setInterval(() => {
      quiet = underWay === 0 && begun === seen ? quiet + 1 : 0;
      seen = begun;
      if (quiet < QUIET_LOOKS) return;
      clearInterval(timer);
      reject(new StalledError(message));
    }, LOOK_MS);
    work.finally(() => clearInterval(timer)).then(resolve, reject);
  });
}
