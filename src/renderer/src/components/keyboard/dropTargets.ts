import { createContext, useContext, useLayoutEffect, useRef, type RefObject } from 'react';

/** Where something can be dropped. `data` tells the page what the place means. */
export interface DropTarget {
  id: string;
  data: unknown;
}

type Find = (hit: Element) => { element: HTMLElement; target: DropTarget } | null;

/**
 * Knows the places of a drag frame and marks the one under the pointer with `data-over`. It asks the document what
 * lies on top there, so nothing can be dropped through a drawer or a dialog.
 */
export class DropTargets {
  private readonly areas = new Set<Find>();
  private element: HTMLElement | null = null;
  private target: DropTarget | null = null;

  add(find: Find): () => void {
    this.areas.add(find);
    return () => {
      this.areas.delete(find);
    };
  }

  moveTo(x: number, y: number): void {
    const hit = document.elementsFromPoint(x, y).find((element) => !element.closest('.drag-picture'));
    const found = hit && [...this.areas].map((find) => find(hit)).find(Boolean);
    this.mark(found?.element ?? null);
    this.target = found?.target ?? null;
  }

  /** Ends a drag and gives the place that it ended on. */
  take(): DropTarget | null {
    const target = this.target;
    this.mark(null);
    this.target = null;
    return target;
  }

  private mark(element: HTMLElement | null): void {
    if (element === this.element) return;
    this.element?.removeAttribute('data-over');
    element?.setAttribute('data-over', '');
    this.element = element;
  }
}

export const DropTargetsContext = createContext<DropTargets | null>(null);

/** Lets the drag frame around find its targets inside `area`. Outside a frame it does nothing. */
export function useDropArea(area: RefObject<HTMLElement | null>, find: Find): void {
  const targets = useContext(DropTargetsContext);
  const latest = useRef(find);
  useLayoutEffect(() => {
    latest.current = find;
  });
  useLayoutEffect(
    () => targets?.add((hit) => (area.current?.contains(hit) ? latest.current(hit) : null)),
    [targets, area],
  );
}
