import { useEffect } from 'react';
import type { EffectCreatorModel } from './editor';

const isTyping = ({ target }: KeyboardEvent) =>
  (target as Element).closest?.('input, textarea, [role$="dialog"], [role="menu"]') !== null;

/** Undo and redo work wherever the focus is; keyframe keys leave alone whoever types, and are silent with nothing to do. */
export function useShortcuts(editor: EffectCreatorModel): void {
  useEffect(() => {
    const { timeline, store } = editor;
    /** One of another shape may be out of sight. */
    const deleteKeyframe = () => {
      const { selectedId, timeline: { selectedKeyframe } } = store.getState();
      return selectedKeyframe?.objectId === selectedId && timeline.deleteKeyframe();
    };
    const keyframeKeys: Record<string, () => boolean> = {
      'ctrl+c': timeline.copyKeyframe,
      'ctrl+v': timeline.pasteKeyframe,
      delete: deleteKeyframe,
    };
    const press = (event: KeyboardEvent) => {
      const isCommand = event.ctrlKey || event.metaKey;
      const key = event.key.toLowerCase();
      if (isCommand && key === 'z') {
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
      if (act && !isTyping(event) && act()) event.preventDefault();
    };
    window.addEventListener('keydown', press);
    return () => window.removeEventListener('keydown', press);
  }, [editor]);
}
