import { useLayoutEffect, useRef } from 'react';
import { useAdvancedKeyState } from './state/page';

/** Marks what opens an editor: a mode, or a stored key. */
export const openerName = (mode: string, slot: number | '' = '') => `${mode}${slot}`;

/**
 * What had the focus goes when an editor opens or closes. It leads on to the editor's title, and then back to what the
 * editor was opened with.
 */
export function useFocusOnOpening() {
  const id = useAdvancedKeyState(({ editor }) => editor?.id);
  const opener = useAdvancedKeyState(({ editor }) => editor && openerName(editor.mode, editor.opened?.slot));
  const last = useRef({ id, opener });
  useLayoutEffect(() => {
    const { current: before } = last;
    if (before.id === id) return;
    last.current = { id, opener };
    const target = id === undefined ? `[data-opens="${before.opener}"]` : '[data-editor-title]';
    const element = document.querySelector<HTMLElement>(target);
    if (id === undefined) element?.scrollIntoView({ block: 'nearest' }); // the list begins anew at its top
    if (document.activeElement === document.body) element?.focus({ preventScroll: true });
  }, [id, opener]);
}
