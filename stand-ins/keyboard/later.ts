/** Runs a job after the given time, and never within the caller's own turn. */
export function later(ms: number, job: () => void): void {
  if (ms > 0) setTimeout(job, ms);
  else queueMicrotask(job);
}
