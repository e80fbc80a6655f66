import { useCallback, useEffect, useRef, useState } from 'react';
import { DropTargets, type DropTarget } from './dropTargets';

function holdBody(held: boolean) {
  document.body.style.cursor = held ? 'grabbing' : '';
  document.body.style.userSelect = held ? 'none' : '';
}

/**
 * Follows the pointer during a drag. A release right after the start can escape the drag library, so the release is
 * watched here too: `onRelease` is then called a moment later, and ends the drag if nothing else has.
 */
export function useDropTracking() {
  const [targets] = useState(() => new DropTargets());
  const drag = useRef<AbortController | null>(null);

  /** Gives the target under the pointer, once for each drag. */
  const end = useCallback((): DropTarget | null => {
    drag.current?.abort();
    drag.current = null;
    holdBody(false);
    return targets.take();
  }, [targets]);

  const start = useCallback((showsPicture: boolean, onRelease: () => void) => {
    drag.current = new AbortController();
    const options = { capture: true, signal: drag.current.signal };
    const follow = ({ clientX, clientY }: PointerEvent) => targets.moveTo(clientX, clientY);
    window.addEventListener('pointermove', follow, options);
    window.addEventListener('pointerup', (event) => {
      follow(event);
      window.setTimeout(onRelease);
    }, options);
    if (showsPicture) holdBody(true);
  }, [targets]);

  useEffect(() => () => {
    end();
  }, [end]);
  return { targets, start, end };
}
