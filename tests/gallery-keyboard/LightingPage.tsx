/*
 * Paints the keys with a colour run from left to right and lists the ids of the selected ones. At
 * rest, the board gets fixed colours both as its light and as the paint of each cap. When the
 * light runs, it gets a function of time instead and the caps have no paint.
 */
import { useCallback, useState } from 'react';
import { Button } from '@/components/ui';
import {
  Board,
  DevicePage,
  KeyboardStage,
  usePaintSelection,
  type PlacedKey,
  type CapLook,
  type Rgb,
} from '@/components/keyboard';
import { plainLook, sampleLayout, stageTexts } from './sample';

const layout = sampleLayout(12924);
const keys = layout.layout.flat();
const stops: Rgb[] = [[240, 205, 100], [255, 165, 75], [255, 110, 70], [225, 60, 100], [130, 45, 140]];
/** With `?run` the light moves. */
const running = new URLSearchParams(location.search).has('run');

/**
 * Expects a share from 0 to 1 over the four spans between five stops. For 0.3, the position 1.2
 * lies a fifth into the second span and gives 255, 154, 74. The cap at 3 lets a share of 1 end on
 * the last stop, not read past it.
 */
const shade = (share: number): Rgb => {
  const at = Math.min(Math.floor(share * 4), 3);
  const [from, to] = [stops[at], stops[at + 1]];
  const mix = (part: number) => Math.round(from[part] + (to[part] - from[part]) * (share * 4 - at));
  return [mix(0), mix(1), mix(2)];
};
const colours = keys.map(({ left }) => shade(left / 67));

export function LightingPage() {
  const [selected, setSelected] = useState<string[]>([]);
  const paint = usePaintSelection({ selected, onChange: setSelected, idOf: ({ key }) => key.id });
  const [still] = useState(() => colours.map((colour) => `rgb(${colour.join(' ')})`));
  // The sine is brought into 0 to 1, the range that shade expects; the left edge shifts its phase,
  // so the colours travel across the board.
  const wave = useCallback(
    (now: number) => keys.map(({ left }) => `rgb(${shade(0.5 + 0.5 * Math.sin(now / 600 + left / 10)).join(' ')})`),
    [],
  );
  // Dividing the slot by 3 gives back the key's place in the flat list, which is the order of
  // colours.
  const look = (key: PlacedKey): CapLook => ({
    ...plainLook(key),
    paint: running ? undefined : colours[key.item.index! / 3],
    selected: selected.includes(key.id),
  });
  return (
    <DevicePage
      label="Lighting"
      stage={
        <KeyboardStage layout={layout} synced texts={stageTexts} light="full" rail={<Button>Select All Keys</Button>}>
          <Board {...layout} label="Keyboard layout preview" look={look} light={running ? wave : still} paint={paint} />
        </KeyboardStage>
      }
    >
      <output>{selected.join(' ')}</output>
    </DevicePage>
  );
}
