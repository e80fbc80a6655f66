import { useRef } from 'react';

/**
 * A file may be read more slowly than the next one: the last choice counts. Gives a function for the beginning of each,
 * whose result takes what was read.
 */
export function useLastChoice<Value>(take: (value: Value) => void): () => (value: Value) => void {
  const choices = useRef({ begun: 0, taken: 0 });
  return () => {
    const choice = ++choices.current.begun;
    return (value) => {
      if (choice < choices.current.taken) return;
      choices.current.taken = choice;
      take(value);
    };
  };
}
