/**
 * For answers that can overtake one another. Each call of what this returns begins a turn and gives the question
 * whether that turn is still the newest.
 */
export function turns(): () => () => boolean {
  let newest = 0;
  return () => {
    const mine = ++newest;
    return () => mine === newest;
  };
}
