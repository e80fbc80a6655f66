import { useRef } from 'react';

/** What opened the dialog. A menu's entry is gone by the time it closes, so the menu's button stands for it. */
function opener() {
  const focused = document.activeElement;
  const menu = focused?.closest('[role=menu]');
  const element = menu ? document.getElementById(menu.getAttribute('aria-labelledby') ?? '') : focused;
  return element as HTMLElement | null;
}

/** Gives the focus back where it came from, for dialogs that are opened by state and have no trigger of their own. */
export function useFocusReturn() {
  const from = useRef<HTMLElement | null>(null);
  return {
    onOpenAutoFocus: () => {
      from.current = opener();
    },
    onCloseAutoFocus: (event: Event) => {
      event.preventDefault();
      from.current?.focus({ preventScroll: true });
    },
  };
}
