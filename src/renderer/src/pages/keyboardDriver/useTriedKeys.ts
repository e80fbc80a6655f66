import { useEffect } from 'react';

/** Whether what has the focus would take the key for itself. Arrows may: after a drag they make the last fine steps. */
const isHeard = (key: string, target: Element) =>
  key === 'Enter' || key === ' '
  // A closed list takes letters for the name of its next choice.
  || (key.length === 1 && target.matches('[role=combobox]'))
  || (/^(Home|End|Page)/.test(key) && target.matches('[role=slider]'));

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
      if (!target.closest('.root-layout') || target.matches('input, textarea') || !isHeard(key, target)) return;
      event.preventDefault();
      event.stopPropagation();
    };
    // The side buttons of a mouse, which keys can press too, go back and forward in the history.
    const release = (event: MouseEvent) => {
      if (event.button > 2 && location.hash.startsWith('#/keyboard-driver')) event.preventDefault();
    };
    window.addEventListener('pointerdown', point, true);
    window.addEventListener('mouseup', release, true);
    window.addEventListener('keydown', press, true);
    return () => {
      window.removeEventListener('pointerdown', point, true);
      window.removeEventListener('mouseup', release, true);
      window.removeEventListener('keydown', press, true);
    };
  }, []);
}
