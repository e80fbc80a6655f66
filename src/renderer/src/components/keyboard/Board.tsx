import { useMemo, useRef } from 'react';
import type { LayoutRow } from '@/data/deviceConfig';
import { BoardLight, type LightSource } from './BoardLight';
import type { CapLook } from './capLook';
import { useDropArea, type DropTarget } from './dropTargets';
import { KeyCap } from './KeyCap';
import './board.css';
import { useLightLine } from './lightLine';
import type { LiveCaps } from './liveCaps';
import { placeKeys, type PlacedKey } from './placement';
import { useBoardFocus } from './useBoardFocus';
import { spotOf, useBoardPointer } from './useBoardPointer';
import { useBoardTips } from './useBoardTips';
import type { PaintHandlers } from './usePaintSelection';

/** The surface on which the caps of a keyboard stand. */
export const KEYBOARD_SURFACE_CLASS = 'aurora-keyboard-surface';

interface BoardProps {
  layout: readonly LayoutRow[];
  /** Lengths in rem: "67rem". */
  width: string;
  height: string;
  /** The accessible name of the board. */
  label: string;
  /** What one cap shows. */
  look: (key: PlacedKey) => CapLook;
  light?: LightSource;
  /** Readings at frame rate. */
  live?: LiveCaps;
  /** `clicks` is the platform's count for the mouse; 0 is Enter, Space or an assistive tool. */
  onPress?: (key: PlacedKey, clicks: number) => void;
  /** Selecting by painting over keys: `usePaintSelection`. */
  paint?: PaintHandlers;
  /** What a drop on this key means; null when it takes none. */
  dropTarget?: (key: PlacedKey) => DropTarget | null;
}

/** The keyboard on the screen. One tab stop; a cap is drawn again only when its own look has changed. */
export function Board({ layout, width, height, label, look, light, live, onPress, paint, dropTarget }: BoardProps) {
  const surface = useRef<HTMLDivElement>(null);
  const keys = useMemo(() => placeKeys(layout), [layout]);
  const focus = useBoardFocus(surface, keys);
  const tips = useBoardTips();
  useLightLine(keys, light);
  const pointer = useBoardPointer(keys, paint, onPress);

  useDropArea(surface, (hit) => {
    const spot = dropTarget && spotOf(keys, hit);
    const target = spot && dropTarget(spot.key);
    return target ? { element: spot.cap, target } : null;
  });

  return (
    <div className="keyboard-board" style={{ width, height }}>
      <BoardLight keys={keys} width={width} height={height} source={light} />
      <div
        ref={surface}
        className={KEYBOARD_SURFACE_CLASS}
        role="group"
        aria-label={label}
        {...focus}
        {...tips}
        {...pointer}
      >
        {keys.map((key) => <KeyCap key={key.id} at={key} look={look(key)} live={live} />)}
      </div>
    </div>
  );
}
