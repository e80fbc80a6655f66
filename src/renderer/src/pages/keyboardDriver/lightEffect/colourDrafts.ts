import { createStore } from 'zustand';
import type { ChosenColours } from '@/components/keyboard/useBoardLight';

/**
 * The colours that the user has chosen and the keyboard does not hold yet. They lie outside React, so that a picker that
 * is dragged redraws nothing but what shows them.
 */
export function createColourDrafts() {
  const shown = createStore<{ chosen: ChosenColours }>(() => ({ chosen: new Map() }));
  return {
    shown,
    /** Shows a colour until `change` has ended, or a newer one takes its place. */
    show(lights: readonly string[], value: string, change: Promise<unknown>) {
      const mine = { value };
      shown.setState(({ chosen }) => ({ chosen: new Map([...chosen, ...lights.map((id) => [id, mine] as const)]) }));
      void change.finally(() => shown.setState((state) => {
        const left = [...state.chosen].filter(([, colour]) => colour !== mine);
        // While a picker is dragged, each colour ends after the next one took its place.
        return left.length < state.chosen.size ? { chosen: new Map(left) } : state;
      }));
    },
  };
}
