import { useEffect } from 'react';

/** Whether the key would press what has the focus. A closed list takes letters for the name of its next choice. */
const presses = (key: string, target: Element) =>
  key === 'Enter' || key === ' ' || (key.length === 1 && target.matches('[role=combobox]'));

/**
 * Whoever tries the keys that he has just set, or those of the keyboard that he has just chosen, types into the window. As
 * long as he uses the mouse, they press nothing there, wherever the focus was left; Tab or an arrow makes them work as ever.
 * Dialogs and open lists float beside the layout, and hear every key.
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
      if (!isByMouse || !location.hash.startsWith('#/keyboard-driver') || !(target instanceof Element)) return;
      if (!target.closest('.root-layout') || target.matches('input, textarea') || !presses(key, target)) return;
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
