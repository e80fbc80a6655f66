import { isWindowInSight } from '@/lib/windowInSight';

const stillness = matchMedia('(prefers-reduced-motion: reduce)');

/** For decoration that has to say something without moving. */
export const standsStill = () => stillness.matches;

/**
 * A few pictures a second are enough for decoration, and the browser rests between them. Nothing moves for a person who
 * asked for less motion, nor in a hidden window. Returns what ends it.
 */
export function everyFrame(milliseconds: number, draw: () => void): () => void {
  if (stillness.matches) return () => {};
  const timer = setInterval(() => isWindowInSight() && draw(), milliseconds);
  return () => clearInterval(timer);
}
