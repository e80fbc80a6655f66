import { useDraggable } from '@dnd-kit/core';
import type { PointerEventHandler } from 'react';

/** Makes a button a source of the drag frame around. Spread the result onto it. `data` reaches the page's drop. */
export function useDragSource(id: string, data: object, disabled = false) {
  const { setNodeRef, listeners, isDragging } = useDraggable({ id, data, disabled });
  return {
    ref: setNodeRef,
    'data-dragging': isDragging || undefined,
    onPointerDown: listeners?.onPointerDown as PointerEventHandler | undefined,
  };
}
