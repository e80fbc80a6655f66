/*
 * Lists the shapes and lets them be dragged into another order. The map of shapes is sorted into
 * layers, whose ids serve both dnd-kit and the drop handler; a drop hands the whole new order to
 * onReorder, and the list shows it once a new map comes in. Local state holds only the dragged
 * layer, the layer that the duplicate question is about, and the map last seen.
 */
import { type CollisionDetection, DndContext, type DragEndEvent, DragOverlay } from '@dnd-kit/core';
import { arrayMove, SortableContext, verticalListSortingStrategy } from '@dnd-kit/sortable';
import { Box, GripVertical } from 'lucide-react';
import { useCallback, useMemo, useRef, useState } from 'react';
import { useSorting } from '@/hooks/useSorting';
import type { EditorShape } from '../editor';
import { texts } from '../texts';
import { DuplicateDialog } from './DuplicateDialog';
import './objectList.css';
import { LayerFace, SortableLayerItem } from './SortableLayerItem';

/**
 * The pointer has to travel 8 pixels before a drag begins, so a slightly shaky click remains a
 * click.
 */
const START = { activationConstraint: { distance: 8 } };

interface ObjectListProps {
  objects: ReadonlyMap<string, EditorShape>;
  selectedId: string | null;
  onSelect: (id: string) => void;
  onDuplicate: (id: string, copyKeyframes: boolean) => void;
  onDelete: (id: string) => void;
  /** All ids in their new order, topmost first. */
  onReorder: (ids: string[]) => void;
  hasKeyframes: (id: string) => boolean;
}

/** The shapes as they lie over one another, topmost first. */
export function ObjectList(props: ObjectListProps) {
  const { objects, selectedId, onSelect, onDuplicate, onDelete, onReorder, hasKeyframes } = props;
  const [draggedId, setDraggedId] = useState<string | null>(null);
  const [asking, setAsking] = useState<string | null>(null);
  const [seen, setSeen] = useState(objects);
  // Setting state while rendering makes React start over before anything is shown, and the
  // comparison keeps that from looping.
  if (seen !== objects) {
    setSeen(objects);
    // Another drawing may come behind the question: the layer may be gone, and its id another's.
    setAsking(null);
  }
  // Of those with the same number the last one is drawn on top.
  const layers = useMemo(() => [...objects.values()].reverse().sort((one, other) => other.zIndex - one.zIndex), [
    objects,
  ]);
  // Shapes a, b, c with zIndex 0, 1, 1 in the map come out as c, b, a: reversing puts c before b,
  // and the stable sort leaves equals as they are.
  const ids = layers.map(({ id }) => id);
  const sorting = useSorting(ids, START);
  const list = useRef<HTMLOListElement>(null);
  /** Whoever lets a layer go beside the list has thought better of it. Keys have no pointer. */
  const findPlace: CollisionDetection = (moved) => {
    // Without a pointer both are NaN, every comparison below is false, and a drag by keys goes on
    // to the usual detection.
    const { x = NaN, y = NaN } = moved.pointerCoordinates ?? {};
    const { left, right, top, bottom } = list.current!.getBoundingClientRect();
    const isBeside = x < left || x > right || y < top || y > bottom;
    // No collisions means that the drop has no target, so the order stays as it was.
    return isBeside ? [] : sorting.collisionDetection(moved);
  };
  // Asks only if there are keyframes to copy. The stable identity lets the memoised entries skip
  // rendering.
  const duplicate = useCallback((id: string) => (hasKeyframes(id) ? setAsking(id) : onDuplicate(id, false)), [
    hasKeyframes,
    onDuplicate,
  ]);

  // Has to stay below the hooks, which React needs in the same order on every render.
  if (!layers.length) {
    return (
      <div className="object-list is-empty">
        <Box size={28} />
        <p>{texts.layers.empty}</p>
      </div>
    );
  }
  // With ids c, b, a, dropping a on c reports a, c, b.
  const drop = ({ active, over }: DragEndEvent) => {
    setDraggedId(null);
    // Undo may have taken it away under the pointer.
    if (over && over.id !== active.id && objects.has(String(active.id)))
      onReorder(arrayMove(ids, ids.indexOf(String(active.id)), ids.indexOf(String(over.id))));
  };
  // Undefined once the shape is gone, which leaves the overlay empty.
  const dragged = draggedId === null ? undefined : objects.get(draggedId);
  return (
    <DndContext
      {...sorting}
      collisionDetection={findPlace}
      onDragEnd={drop}
      onDragStart={({ active }) => setDraggedId(String(active.id))}
      onDragCancel={() => setDraggedId(null)}
    >
      <SortableContext items={ids} strategy={verticalListSortingStrategy}>
        <ol ref={list} className="object-list">
          {layers.map((shape) => (
            <SortableLayerItem
              key={shape.id}
              id={shape.id}
              shape={shape}
              isSelected={shape.id === selectedId}
              onSelect={onSelect}
              onDuplicate={duplicate}
              onDelete={onDelete}
            />
          ))}
        </ol>
      </SortableContext>
      <DragOverlay>
        {dragged && (
          <div className="layer-item is-floating">
            <LayerFace shape={dragged} grip={<GripVertical size={14} />} />
          </div>
        )}
      </DragOverlay>
      <DuplicateDialog
        open={asking !== null}
        onClose={() => setAsking(null)}
        onDuplicate={(copyKeyframes) => asking !== null && onDuplicate(asking, copyKeyframes)}
      />
    </DndContext>
  );
}
