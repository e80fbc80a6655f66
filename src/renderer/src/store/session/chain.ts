let sessionChain: Promise<unknown> = Promise.resolve();

/** Every change of the connected keyboard, one after another. A step must never wait for another step. */
export function withDeviceSessionLock<T>(step: () => Promise<T>): Promise<T> {
  const result = sessionChain.then(step);
  sessionChain = result.catch(() => {});
  return result;
}
