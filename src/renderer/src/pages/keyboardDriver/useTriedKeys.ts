import { useEffect, useRef } from 'react';

/**
 * Whoever tries the keys that he has just set types into the window. As long as he uses the mouse, Enter and Space press
 * nothing there, wherever the focus was left; Tab or an arrow makes them work as ever. For the element around the pages.
 */
export function useTriedKeys() {
  const pages = useRef<HTMLDivElement>(null);
  useEffect(() => {
    let isByMouse = false;
    const point = () => {
      isByMouse = true;
    };
    const press = (event: KeyboardEvent) => {
      const { key, target } = event;
      if (key === 'Tab' || key.startsWith('Arrow')) isByMouse = false;
      if (!isByMouse || (key !== 'Enter' && key !== ' ') || !(target instanceof Element)) return;
      if (!pages.current?.contains(target) || target.matches('input, textarea')) return;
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
  return pages;
}
