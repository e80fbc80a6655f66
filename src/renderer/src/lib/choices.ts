/** What the user chose for some of many things, as long as the acts that this started go on. */
export type Choices<K, T> = ReadonlyMap<K, { value: T }>;

type Change<K, T> = (next: (now: Choices<K, T>) => Choices<K, T>) => void;

/**
 * Notes a choice until its act has ended. A newer choice for a thing takes the place of the older one, whose end then
 * means nothing. Whatever keeps the choices hands over how they are changed.
 */
export function noteChoice<K, T>(change: Change<K, T>, things: readonly K[], value: T, end: Promise<unknown>): void {
  const mine = { value };
  change((now) => new Map([...now, ...things.map((thing) => [thing, mine] as const)]));
  const leave = () =>
    change((now) => {
      const left = [...now].filter(([, choice]) => choice !== mine);
      // While a picker is dragged, each colour ends after the next one took its place: that changes nothing.
      return left.length < now.size ? new Map(left) : now;
    });
  void end.then(leave, leave);
}

/** For a choice that was acted on at once: what was chosen earlier no longer counts. */
export const forgetChoices = <K, T>(change: Change<K, T>, things: readonly K[]): void =>
  change((now) => (now.size ? new Map([...now].filter(([thing]) => !things.includes(thing))) : now));
