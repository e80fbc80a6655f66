import { createStore } from 'zustand';
import type { ChosenColours } from '@/components/keyboard/useBoardLight';
import { noteChoice } from '@/lib/choices';

/**
 * The colours that the user has chosen and the keyboard does not hold yet. They lie outside React, so that a picker that
 * is dragged redraws nothing but what shows them.
 */
export function createColourDrafts() {
  const shown = createStore<{ chosen: ChosenColours }>(() => ({ chosen: new Map() }));
  const change = (next: (now: ChosenColours) => ChosenColours) =>
    shown.setState(({ chosen }) => ({ chosen: next(chosen) }));
  return {
    shown,
    /** Shows a colour until `end`, or until a newer one takes its place. */
    show: (lights: readonly string[], value: string, end: Promise<unknown>) => noteChoice(change, lights, value, end),
  };
}
