/** The first call acts; more of them do nothing until none has come for `quiet` milliseconds. */
export function firstCall(quiet: number, act: () => void): () => void {
  let rest: ReturnType<typeof setTimeout> | undefined;
  return () => {
    const isFirst = rest === undefined;
    clearTimeout(rest);
    rest = setTimeout(() => {
      rest = undefined;
    }, quiet);
    if (isFirst) act();
  };
}
