/*
 * Shows travel values on the caps, with a selection that can be painted over the board and a
 * switch that adds Quick Travel figures. Selected keys are held by slot index, and the look, the
 * paint hook and the output all use that same index.
 */
import { useMemo, useState } from 'react';
import { Button, Switch } from '@/components/ui';
import {
  Board,
  DevicePage,
  KeyboardStage,
  usePaintSelection,
  type PlacedKey,
  type CapLook,
} from '@/components/keyboard';
import { plainLook, sampleLayout, stageTexts } from './sample';

const layout = sampleLayout(12913);
const near = ['KeyW', 'KeyA', 'KeyS', 'KeyD'];
const middle = ['KeyQ', 'KeyE', 'KeyR', 'KeyF', 'ShiftLeft', 'Space'];
const keys = layout.layout.flat();

export function TravelPage() {
  // Starts with the four near keys, turned from codes into slot indexes.
  const [selected, setSelected] = useState(keys.filter(({ code }) => near.includes(code!)).map(({ index }) => index!));
  const [quick, setQuick] = useState(false);
  // One colour per key in flat layout order, darker and stronger to the right: a left edge of 45
  // gives lightness 0.525 and chroma 0.08.
  const light = useMemo(() => keys.map(({ left }) => `oklch(${0.75 - left / 200} ${0.03 + left / 900} 225)`), []);
  const paint = usePaintSelection({ selected, onChange: setSelected, idOf: ({ key }) => key.item.index });

  const look = (key: PlacedKey): CapLook => {
    const code = key.item.code!;
    // Near is asked before middle, and other keys get no rapid trigger. So KeyW shows 0.800, KeyQ
    // 1.000 and KeyP 1.500.
    const rapidTrigger = near.includes(code) ? 'calm' : middle.includes(code) ? 'middle' : undefined;
    const value = near.includes(code) ? '0.800' : rapidTrigger ? '1.000' : '1.500';
    // While the switch is off, the last spread adds nothing. The tier needs "as const", since it
    // would otherwise widen to a plain string that CapLook doesn't take.
    return {
      ...plainLook(key),
      value,
      rapidTrigger,
      selected: selected.includes(key.item.index!),
      tip: `Actuation: ${value} mm\nRapid Trigger: press 0.100 mm, release 0.150 mm`,
      ...(quick && { quick: { press: '0.100', release: '0.150', tier: 'calm' as const } }),
    };
  };
  return (
    <DevicePage
      label="Travel"
      stage={
        <KeyboardStage
          layout={layout}
          synced
          texts={stageTexts}
          rail={<Button>Restore Defaults</Button>}
          above={<Button size="sm" look="primary">Custom</Button>}
          under={
            <label className="flex gap-2">
              <Switch checked={quick} onCheckedChange={setQuick} />Quick Travel
            </label>
          }
        >
          <Board {...layout} label="Keyboard layout preview" look={look} light={light} paint={paint} />
        </KeyboardStage>
      }
    >
      <output className="text-xs">{selected.join(' ')}</output>
    </DevicePage>
  );
}
