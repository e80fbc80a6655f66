import { useMemo, useRef, type MouseEvent } from 'react';
import type { LayoutRow } from '@/data/deviceConfig';
import { BoardLight, type LightSource } from './BoardLight';
import type { CapLook } from './capLook';
import { useDropArea, type DropTarget } from './dropTargets';
import { KeyCap } from './KeyCap';
import './keyboard.css';
import type { LiveCaps } from './liveCaps';
import { placeKeys, type BoardKey } from './placement';
import { useBoardFocus } from './useBoardFocus';
import { useBoardTips } from './useBoardTips';
import type { BoardSpot, PaintHandlers } from './usePaintSelection';

/** The surface on which the caps of a keyboard stand. */
export const KEYBOARD_SURFACE_CLASS = 'aurora-keyboard-surface';

interface BoardProps {
  layout: readonly LayoutRow[];
  /** Lengths in rem: "67rem". */
  width: string;
  height: string;
  /** The accessible name of the board. */
  label: string;
  look: (key: BoardKey) => CapLook;
  light?: LightSource;
  live?: LiveCaps;
  /** `clicks` is the platform's count for the mouse; 0 is Enter, Space or an assistive tool. */
  onPress?: (key: BoardKey, clicks: number) => void;
  paint?: PaintHandlers;
  /** What a drop on this key means; null when it takes none. */
  dropTarget?: (key: BoardKey) => DropTarget | null;
}

/** The keyboard on the screen. */
export function Board({ layout, width, height, label, look, light, live, onPress, paint, dropTarget }: BoardProps) {
  const surface = useRef<HTMLDivElement>(null);
  const keys = useMemo(() => placeKeys(layout), [layout]);
  const focus = useBoardFocus(surface, keys);
  const tips = useBoardTips();
  const entered = useRef<string | undefined>(undefined);

  const spotAt = (target: EventTarget): (BoardSpot & { cap: HTMLElement }) | null => {
    const cap = (target as Element).closest<HTMLElement>('[data-key]:not([aria-disabled])');
    const key = cap && keys.find(({ id }) => id === cap.dataset.key);
    if (!key) return null;
    const cell = (target as Element).closest<HTMLElement>('[data-light]');
    return { cap, key, light: cell ? Number(cell.dataset.light) : undefined };
  };

  useDropArea(surface, (hit) => {
    const spot = dropTarget && spotAt(hit);
    const target = spot && dropTarget(spot.key);
    return target ? { element: spot.cap, target } : null;
  });

  /** A press neither selects text nor takes the focus from a field. */
  const press = (event: MouseEvent) => {
    event.preventDefault();
    const spot = spotAt(event.target);
    entered.current = spot ? `${spot.key.id}/${spot.light}` : undefined;
    if (spot) paint?.start(spot);
  };
  const enter = (event: MouseEvent) => {
    tips.onMouseOver(event);
    if (!paint || !event.buttons) return;
    const spot = spotAt(event.target);
    const name = spot ? `${spot.key.id}/${spot.light}` : undefined;
    if (name === entered.current) return;
    entered.current = name;
    if (spot) paint.enter(spot);
  };
  const release = (event: MouseEvent) => {
    const spot = paint && spotAt(event.target);
    if (spot) paint.release?.(spot);
  };
  const click = (event: MouseEvent) => {
    const spot = onPress && spotAt(event.target);
    if (spot) onPress(spot.key, event.detail);
  };

  return (
    <div className="keyboard-board" style={{ width, height }}>
      <BoardLight keys={keys} width={width} height={height} source={light} />
      <div ref={surface} className={KEYBOARD_SURFACE_CLASS} role="group" aria-label={label}
        onMouseDown={press} onMouseOver={enter} onMouseOut={tips.onMouseOut} onMouseUp={release} onClick={click} {...focus}>
        {keys.map((key) => <KeyCap key={key.id} at={key} look={look(key)} live={live} />)}
      </div>
    </div>
  );
}
