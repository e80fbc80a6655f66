const pieces = (version: string) => version.split('.').map((piece) => Number(piece) || 0);

/** Whether `a` is newer than `b`, by their numbers from the left: 1.10 is newer than 1.9, and 1.5 equals 1.05. */
export function isVersionGreater(a: string, b: string): boolean {
  const [left, right] = [pieces(a), pieces(b)];
  const length = Math.max(left.length, right.length);
  const differences = Array.from({ length }, (_, at) => (left[at] ?? 0) - (right[at] ?? 0));
  return (differences.find((difference) => difference !== 0) ?? 0) > 0;
}
