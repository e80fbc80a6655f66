import type { SyntheticEvent } from 'react';

/**
 * React hands the events of what floats on to the component that opened it: a click in a tile's menu would also
 * press the tile, as would one on the menu's button. This ends them there for React alone; listeners on the document
 * still hear them.
 */
const endHere = (event: SyntheticEvent) => {
  event.isPropagationStopped = () => true;
};

export const containedEvents = {
  onClick: endHere,
  onDoubleClick: endHere,
  onContextMenu: endHere,
  onPointerDown: endHere,
  onMouseDown: endHere,
  onKeyDown: endHere,
};

/** Escape first belongs to what is dragged, then to a field that has something to take back. */
export const innermostEscapesFirst = (event: Event) => {
  if (document.querySelector('[data-dragging]') || (event.target as Element).closest('[data-escape]'))
    event.preventDefault();
};

/** Toasts and the title bar lie above everything: pressing them closes nothing. */
export const shellIsInside = (event: Event) => {
  const { originalEvent } = (event as CustomEvent<{ originalEvent: Event }>).detail;
  if ((originalEvent.target as Element).closest?.('[data-sonner-toaster], .title-bar')) event.preventDefault();
};
