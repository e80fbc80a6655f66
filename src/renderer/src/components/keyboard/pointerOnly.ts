const nothing = () => undefined;

/** For drags that only a pointer makes: screen readers hear neither how to drag nor the inner names of what is dragged. */
export const DRAG_BY_POINTER_ONLY = {
  screenReaderInstructions: { draggable: '' },
  announcements: { onDragStart: nothing, onDragOver: nothing, onDragEnd: nothing, onDragCancel: nothing },
};
