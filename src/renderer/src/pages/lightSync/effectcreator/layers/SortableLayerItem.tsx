/*
 * Draws one entry of the layer list. LayerFace is the content, shared with the copy that floats
 * under the pointer; SortableLayerItem puts it into the list element that dnd-kit measures and
 * moves. A click on the name bubbles up to that element and selects the shape, while clicks on the
 * grip and the action buttons are stopped on the way.
 */
import { useSortable } from '@dnd-kit/sortable';
import { CSS } from '@dnd-kit/utilities';
import { Copy, GripVertical, Trash2 } from 'lucide-react';
import { memo, type MouseEvent, type ReactNode, useEffect } from 'react';
import { cn, IconButton } from '@/components/ui';
import { ShapeTypes } from '../catalogue';
import type { EditorShape } from '../editor';
import { texts } from '../texts';

interface LayerFaceProps {
  shape: EditorShape;
  /**
   * Passed in because the floating copy shows a bare icon here, whereas the entry in the list
   * needs the button that starts the drag.
   */
  grip: ReactNode;
  isSelected?: boolean;
}

/** What an entry shows, also while a copy of it follows the pointer. */
export function LayerFace({ shape: { type, name }, grip, isSelected }: LayerFaceProps) {
  const { name: caption, icon: Icon } = ShapeTypes[type];
  return (
    <>
      {grip}
      <Icon size={14} />
      <button type="button" className="name" aria-pressed={isSelected}>
        {name}
        <small>{caption}</small>
      </button>
    </>
  );
}

interface SortableLayerItemProps {
  id: string;
  shape: EditorShape;
  isSelected: boolean;
  onSelect: (id: string) => void;
  onDuplicate: (id: string) => void;
  onDelete: (id: string) => void;
}

/**
 * Without this, a click on delete would also select the layer that it deletes. On the surrounding
 * span it acts after the button's own handler has run.
 */
const keepFromSelecting = (event: MouseEvent) => event.stopPropagation();

export const SortableLayerItem = memo(
  ({ id, shape, isSelected, onSelect, onDuplicate, onDelete }: SortableLayerItemProps) => {
    // The element that moves and the one that starts the drag are registered apart: the whole
    // entry moves, but only the grip gets the listeners.
    const { node, setNodeRef, setActivatorNodeRef, listeners, transform, transition, isDragging } = useSortable({ id });
    useEffect(() => {
      // Brings the entry into view also when the shape was selected elsewhere; "nearest" does not
      // scroll if it is already visible.
      if (isSelected) node.current?.scrollIntoView({ block: 'nearest' });
    }, [isSelected, node]);
    // Zeroing x keeps the entry in its column. Translate leaves out the scale, so entries of
    // unequal height are not stretched.
    const style = { transform: CSS.Translate.toString(transform && { ...transform, x: 0 }), transition };
    const grip = (
      <button
        ref={setActivatorNodeRef}
        type="button"
        className="grip"
        title={texts.layers.drag}
        aria-label={`${shape.name}：${texts.layers.drag}`}
        aria-description={texts.layers.dragByKeys}
        onClick={keepFromSelecting}
        {...listeners}
      >
        <GripVertical size={14} />
      </button>
    );
    return (
      <li
        ref={setNodeRef}
        style={style}
        data-moving={isDragging || undefined}
        className={cn('layer-item', isSelected && 'is-selected')}
        onClick={() => onSelect(id)}
      >
        <LayerFace shape={shape} grip={grip} isSelected={isSelected} />
        <span className="acts" onClick={keepFromSelecting}>
          <IconButton
            look="ghost"
            size="sm"
            name={`${texts.layers.duplicate} ${shape.name}`}
            tip={texts.layers.duplicate}
            onClick={() => onDuplicate(id)}
          >
            <Copy size={14} />
          </IconButton>
          <IconButton
            look="ghost"
            size="sm"
            name={`${texts.layers.delete} ${shape.name}`}
            tip={texts.layers.delete}
            onClick={() => onDelete(id)}
          >
            <Trash2 size={14} />
          </IconButton>
        </span>
      </li>
    );
  },
);
