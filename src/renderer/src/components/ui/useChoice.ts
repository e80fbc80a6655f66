import { useCallback, useState } from 'react';

/** Acts on what the user chose. A promise that it returns ends when the choice was taken over, or failed. */
export type Act<T> = (value: T) => unknown;

/** Waits for an act that tells the user itself how it went. False when it failed. */
export async function outcome(act: unknown): Promise<boolean> {
  try {
    return (await act) !== false;
  } catch (error) {
    console.error('An act failed without telling the user:', error);
    return false;
  }
}

/** Spread onto the element that shows a choice: marks it until the act has ended. */
export const onItsWay = { 'aria-busy': true, 'data-on-its-way': '' } as const;
const settled: Partial<typeof onItsWay> = {};

/**
 * What the user chose for some of many things, such as the keys of a keyboard, while the acts that this started go on.
 * What is not `chosen` is as its owner says. A newer choice for a thing takes the place of the older one, whose end
 * then means nothing.
 */
export function useChoices<K, T>() {
  const [chosen, setChosen] = useState<ReadonlyMap<K, { value: T }>>(new Map());
  const choose = useCallback((things: readonly K[], value: T, act: Act<T>): void => {
    const result = act(value);
    const mine = { value };
    const leave = (isLeft: (thing: K, choice: { value: T }) => boolean) => setChosen((now) =>
      (now.size ? new Map([...now].filter(([thing, choice]) => !isLeft(thing, choice))) : now));
    if (!(result instanceof Promise)) return leave((thing) => things.includes(thing));
    setChosen((now) => new Map([...now, ...things.map((thing) => [thing, mine] as const)]));
    void outcome(result).then(() => leave((_thing, choice) => choice === mine));
  }, []);
  return { chosen, choose, markOf: (thing: K) => (chosen.has(thing) ? onItsWay : settled) };
}

const only = ['it'] as const;

/**
 * What a control shows: the user's choice until the act that it started has ended, then its owner's value again. So a
 * choice that failed is taken back, and a newer one is never thrown back by the end of an older one.
 * `preview` shows a value without acting, as while a thumb is dragged; `drop` gives that up.
 */
export function useChoice<T>(value: T, act?: Act<T>) {
  const { chosen, choose, markOf } = useChoices<'it', T>();
  const [previewed, setPreviewed] = useState<{ value: T } | null>(null);
  return {
    shown: (previewed ?? chosen.get('it') ?? { value }).value,
    /** For the element that shows it. */
    mark: markOf('it'),
    choose: (next: T) => {
      setPreviewed(null);
      choose(only, next, act ?? (() => {}));
    },
    preview: (next: T) => setPreviewed({ value: next }),
    drop: () => setPreviewed(null),
  };
}
