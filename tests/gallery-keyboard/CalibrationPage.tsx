/*
 * Shows a board partly through calibration, or, in test mode, with its keys travelling up and
 * down. The readings go into a LiveCaps object and not into React state, so a new frame needs no
 * state change on this page.
 */
import { useEffect, useMemo } from 'react';
import { Button } from '@/components/ui';
import { Board, DevicePage, KeyboardStage, LiveCaps, type PlacedKey, type CapLook } from '@/components/keyboard';
import { plainLook, sampleLayout, stageTexts } from './sample';

const layout = sampleLayout(12924);
/**
 * Slots count in steps of 3, so the limit is 117: the first 39 keys hold 0 to 114 and are done,
 * and the fortieth, at 117, is still to do.
 */
const done = 39 * 3;
/** With `?test` every key moves, as in the travel test. */
const moving = new URLSearchParams(location.search).has('test');

const look = (key: PlacedKey): CapLook => ({
  ...plainLook(key),
  ...(!moving && { calibration: key.item.index! < done ? 'done' : 'todo' }),
});

function useReadings() {
  // Kept for the life of the component; a new object at each render would restart the effect
  // below.
  const live = useMemo(() => new LiveCaps(), []);
  useEffect(() => {
    let frame = 0;
    const step = (now: number) => {
      layout.layout.flat().forEach(({ index }) => {
        // Swings between 0 and 1, shifted a little by slot. A sine of 0 gives depth 0.5 and the
        // value "2.000".
        const depth = 0.5 + 0.5 * Math.sin(now / 300 + index! / 20);
        const reading = String(index! < done ? 2483 : 412 + (index! % 30));
        live.set(String(index), moving ? { depth, value: (4 * depth).toFixed(3) } : { value: reading });
      });
      // Fixed readings need a single pass. The frame then stays 0, and cancelling that does
      // nothing.
      if (moving) frame = requestAnimationFrame(step);
    };
    step(performance.now());
    return () => cancelAnimationFrame(frame);
  }, [live]);
  return live;
}

export const CalibrationPage = () => (
  <DevicePage
    label="Switches"
    stage={
      <KeyboardStage
        layout={layout}
        synced
        texts={stageTexts}
        light="off"
        keepRail
        rail={<Button look="primary">Exit Calibration</Button>}
        under={<span>39 / 87</span>}
      >
        <Board {...layout} label="Keyboard layout" look={look} live={useReadings()} />
      </KeyboardStage>
    }
  >
    <p>Notes</p>
  </DevicePage>
);
