import { useEffect } from 'react';
import { type EffectCreatorModel, hasSelectedKeyframe } from './editor';

const isWithin = ({ target }: KeyboardEvent, places: string) => (target as Element).closest?.(places) !== null;

/**
 * Undo and redo work wherever the focus is on the page, also in its fields and pickers; a dialog has its own. Keyframe
 * keys leave alone whoever types, and are silent with nothing to do.
 */
export function useShortcuts(editor: EffectCreatorModel): void {
  useEffect(() => {
    const { timeline, store } = editor;
    const keyframeKeys: Record<string, () => boolean> = {
      'ctrl+c': timeline.copyKeyframe,
      'ctrl+v': timeline.pasteKeyframe,
      delete: () => hasSelectedKeyframe(store.getState()) && timeline.deleteKeyframe(),
    };
    const press = (event: KeyboardEvent) => {
      const isCommand = event.ctrlKey || event.metaKey;
      const key = event.key.toLowerCase();
      if (isCommand && key === 'z') {
        if (isWithin(event, '[role$="dialog"]:not(.ui-popover)')) return;
        event.preventDefault();
        // What is still being typed is the last change: it counts when its field is left.
        const field = event.target as HTMLElement;
        if (field.matches('.effect-creator input')) {
          field.blur();
          field.focus();
        }
        const { canUndo, canRedo } = store.getState();
        if (event.shiftKey ? canRedo : canUndo) (event.shiftKey ? editor.redo : editor.undo)();
        return;
      }
      const act = keyframeKeys[isCommand ? `ctrl+${key}` : key];
      if (act && !isWithin(event, 'input, textarea, [role$="dialog"], [role="menu"]') && act()) event.preventDefault();
    };
    window.addEventListener('keydown', press);
    return () => window.removeEventListener('keydown', press);
  }, [editor]);
}
