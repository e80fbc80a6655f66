import {
  closestCenter,
  type DragEndEvent,
  KeyboardSensor,
  PointerSensor,
  type PointerSensorOptions,
  useSensor,
  useSensors,
} from '@dnd-kit/core';
import { sortableKeyboardCoordinates } from '@dnd-kit/sortable';

const BY_KEYS = { coordinateGetter: sortableKeyboardCoordinates };

/**
 * For a `DndContext` around a list that is put in order by the pointer, or by keys: Space, the arrows, Space. The library
 * gives the focus back to what was moved, unless the list does that itself.
 */
export function useSorting(ids: readonly string[], byPointer: PointerSensorOptions, restoreFocus = true) {
  const sensors = useSensors(useSensor(PointerSensor, byPointer), useSensor(KeyboardSensor, BY_KEYS));
  /** Read aloud, in any language. */
  const place = ({ over }: Pick<DragEndEvent, 'over'>) =>
    over ? `${ids.indexOf(String(over.id)) + 1} / ${ids.length}` : undefined;
  const silent = () => undefined;
  return {
    sensors,
    collisionDetection: closestCenter,
    accessibility: {
      restoreFocus,
      screenReaderInstructions: { draggable: '' },
      announcements: { onDragStart: silent, onDragOver: place, onDragEnd: place, onDragCancel: silent },
    },
  };
}
