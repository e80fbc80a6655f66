import { useEffect } from 'react';
import { create } from 'zustand';
import type { LightColours } from './lightPicture';
import type { PlacedKey } from './placement';

/** The colours of the board that is shown, along a line from left to right; nothing while there is none. */
export const useLightLineStore = create<{ line?: string }>(() => ({}));

const STOPS = 9;

function lineOf(keys: readonly PlacedKey[], colours: LightColours): string {
  const lit = keys.map(({ item }, at) => ({ middle: item.left + item.width / 2, colour: colours[at] }))
    .filter(({ colour }) => colour).sort((one, other) => one.middle - other.middle);
  if (!lit.length) return 'none';
  const step = (lit.length - 1) / (STOPS - 1);
  const stops = Array.from({ length: STOPS }, (_, stop) => lit[Math.round(stop * step)].colour);
  return `linear-gradient(90deg, ${stops.join(', ')})`;
}

export const showLightLine = (keys: readonly PlacedKey[], colours: LightColours) =>
  useLightLineStore.setState({ line: lineOf(keys, colours) });

/** The edge of the title bar catches the light of this board. Light that moves is shown as it is drawn. */
export function useLightLine(keys: readonly PlacedKey[], light: unknown) {
  useEffect(() => {
    if (!light) return;
    if (Array.isArray(light)) showLightLine(keys, light as LightColours);
    return () => useLightLineStore.setState({ line: undefined });
  }, [keys, light]);
}
