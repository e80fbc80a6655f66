export interface Deferred<T> {
  promise: Promise<T>;
  resolve(value: T | PromiseLike<T>): void;
  reject(reason: unknown): void;
}

/** A promise that is settled from outside. */
export function deferred<T>(): Deferred<T> {
  const parts = {} as Deferred<T>;
  parts.promise = new Promise<T>((resolve, reject) => Object.assign(parts, { resolve, reject }));
  return parts;
}

/**
 * Runs steps one after another, each when the one before it has ended, well or not. A step must never wait for another
 * step of the same line.
 */
export function inLine(): <T>(step: () => Promise<T>) => Promise<T> {
  let last: Promise<unknown> = Promise.resolve();
  return (step) => {
    const result = last.then(step);
    last = result.catch(() => {});
    return result;
  };
}

export const pause = (ms: number): Promise<void> =>
  new Promise((resolve) => {
    setTimeout(resolve, ms);
  });

/** Rejects with `message` when `work` takes longer than `limit` milliseconds. The work itself goes on. */
export function within<T>(limit: number, work: Promise<T>, message: string): Promise<T> {
  const late = deferred<never>();
  const timer = setTimeout(() => late.reject(new Error(message)), limit);
  return Promise.race([work, late.promise]).finally(() => clearTimeout(timer));
}

interface Waiting {
  priority: 'high' | 'normal';
}

/** Behind what waits, but "high" overtakes "normal". */
export function enqueue<T extends Waiting>(queue: T[], item: T): void {
  const firstNormal = item.priority === 'high' ? queue.findIndex(({ priority }) => priority !== 'high') : -1;
  queue.splice(firstNormal < 0 ? queue.length : firstNormal, 0, item);
}
