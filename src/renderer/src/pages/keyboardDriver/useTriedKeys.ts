import { useEffect } from 'react';

/** A letter chooses from a list that is closed. */
const presses = (key: string, target: Element) =>
  key === 'Enter' || key === ' ' || (key.length === 1 && target.matches('[role=combobox]'));

/**
 * Whoever tries the keys that he has just set types into the window. As long as he uses the mouse, they press nothing
 * there, wherever the focus was left, in the frame of the window neither; Tab or an arrow makes them work as ever. In
 * lists and dialogs, which float over all that, they always do.
 */
export function useTriedKeys() {
  useEffect(() => {
    let isByMouse = false;
    const point = () => {
      isByMouse = true;
    };
    const press = (event: KeyboardEvent) => {
      const { key, target } = event;
      if (key === 'Tab' || key.startsWith('Arrow')) isByMouse = false;
      if (!isByMouse || !(target instanceof Element) || !presses(key, target)) return;
      if (!target.closest('.root-layout') || target.matches('input, textarea')) return;
      event.preventDefault();
      event.stopPropagation();
    };
    window.addEventListener('pointerdown', point, true);
    window.addEventListener('keydown', press, true);
    return () => {
      window.removeEventListener('pointerdown', point, true);
      window.removeEventListener('keydown', press, true);
    };
  }, []);
}
