import { useEffect, useLayoutEffect, useMemo, useRef } from 'react';
import { extendStroke, paintedSelection, startStroke, type Stroke } from './paintSelection';
import type { PlacedKey } from './placement';

/** What the pointer is on: a cap, or one light of a cap that shows several. */
export interface BoardSpot {
  key: PlacedKey;
  /** The position of the light in `lights` of the cap's look. */
  light?: number;
}

/** What a board reports while the mouse goes over it with a button held. */
export interface PaintHandlers {
  start(spot: BoardSpot): void;
  enter(spot: BoardSpot): void;
}

interface PaintOptions<Id> {
  selected: readonly Id[];
  /** `last` is the key that the pointer reached last. */
  onChange(selected: Id[], last: Id): void;
  /** The name of a spot in the selection; nothing when it cannot be selected. */
  idOf(spot: BoardSpot): Id | undefined;
}

/** Selects keys by pressing one and painting over others. One press toggles one key. */
export function usePaintSelection<Id extends string | number>(options: PaintOptions<Id>): PaintHandlers {
  const latest = useRef(options);
  const selected = useRef(options.selected);
  const stroke = useRef<Stroke<Id> | null>(null);

  useLayoutEffect(() => {
    latest.current = options;
    selected.current = options.selected;
  });

  useEffect(() => {
    const end = () => {
      stroke.current = null;
    };
    window.addEventListener('mouseup', end);
    return () => {
      window.removeEventListener('mouseup', end);
      end();
    };
  }, []);

  return useMemo(() => {
    const paint = (next: Stroke<Id>) => {
      stroke.current = next;
      selected.current = paintedSelection(next);
      latest.current.onChange([...selected.current], next.path.at(-1)!);
    };
    return {
      start(spot) {
        const id = latest.current.idOf(spot);
        if (id !== undefined) paint(startStroke(selected.current, id));
      },
      enter(spot) {
        const id = latest.current.idOf(spot);
        if (id !== undefined && stroke.current) paint(extendStroke(stroke.current, id));
      },
    };
  }, []);
}
