/** The first call acts; more of them do nothing until none has come for `quiet` milliseconds. */
export function firstCall(quiet: number, act: () => void): () => void {
  let rest = 0;
  return () => {
    const isFirst = !rest;
    clearTimeout(rest);
    rest = setTimeout(() => (rest = 0), quiet) as unknown as number;
    if (isFirst) act();
  };
}
