import { DndContext, DragOverlay, PointerSensor, useSensor, useSensors, type DragStartEvent } from '@dnd-kit/core';
import { useRef, useState, type ReactNode } from 'react';
import { createPortal } from 'react-dom';
import './dragFrame.css';
import { DropTargetsContext, type DropTarget } from './dropTargets';
import { DRAG_BY_POINTER_ONLY } from './pointerOnly';
import { useDropTracking } from './useDropTracking';

interface DragFrameProps {
  /** What follows the pointer while this is dragged; nothing for a source that the page does not know. */
  picture: (source: unknown) => ReactNode;
  onDrop: (source: unknown, target: DropTarget) => void;
  children: ReactNode;
}

/** A press becomes a drag at 8 px; until then it is a click. The library asks for more than this. */
const START = { activationConstraint: { distance: 7.99 } };

/**
 * Drag and drop of a page. Sources use `useDragSource`; boards and key slots offer the targets. Only the picture
 * follows the pointer: neither the page nor its keys are drawn again.
 */
export function DragFrame({ picture, onDrop, children }: DragFrameProps) {
  const [shown, setShown] = useState<ReactNode>(null);
  const source = useRef<{ data: unknown } | null>(null);
  const { targets, start, end } = useDropTracking();
  const sensors = useSensors(useSensor(PointerSensor, START));

  const finish = (drops: boolean) => {
    const target = end();
    const dragged = source.current;
    source.current = null;
    setShown(null);
    if (drops && dragged && target) onDrop(dragged.data, target);
  };
  const begin = ({ active }: DragStartEvent) => {
    const data = { ...active.data.current };
    const content = picture(data);
    source.current = { data };
    setShown(content);
    start(Boolean(content), () => source.current && finish(true));
  };

  return (
    <DropTargetsContext value={targets}>
      <DndContext
        sensors={sensors}
        autoScroll={false}
        accessibility={DRAG_BY_POINTER_ONLY}
        onDragStart={begin}
        onDragEnd={() => finish(true)}
        onDragCancel={() => finish(false)}
      >
        {children}
        {createPortal(
          <DragOverlay dropAnimation={null} className="drag-picture">
            {shown && <div inert>{shown}</div>}
          </DragOverlay>,
          document.body,
        )}
      </DndContext>
    </DropTargetsContext>
  );
}
