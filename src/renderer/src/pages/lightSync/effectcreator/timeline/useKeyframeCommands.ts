/*
 * Guards the timeline's keyframe actions for the bar and the menu: each command looks at the state
 * when it is called, and then either acts or shows a warning.
 */
import { useMemo } from 'react';
import { appToast } from '@/locales/appToast';
import { type EffectCreatorModel, hasSelectedKeyframe } from '../editor';

/** The keyframe commands; each tells what it lacks. */
export function useKeyframeCommands({ store, timeline, scene }: EffectCreatorModel) {
  // The commands stay the same objects as long as the parts of the editor do.
  return useMemo(() => {
    const withKeyframe =
      (act: () => unknown) =>
      () => (hasSelectedKeyframe(store.getState()) ? act() : appToast.warning('lightSync.editor.selectKeyframeFirst'));
    return {
      add: () => (scene.selected() ? timeline.addKeyframe() : appToast.warning('lightSync.editor.selectShapeFirst')),
      remove: withKeyframe(timeline.deleteKeyframe),
      copy: withKeyframe(timeline.copyKeyframe),
      // The clipboard is checked first, so with neither a copy nor a selected shape only the empty
      // clipboard is reported.
      paste: () => {
        if (!store.getState().hasCopiedKeyframe) appToast.warning('lightSync.editor.clipboardEmpty');
        else if (!scene.selected()) appToast.warning('lightSync.editor.selectObjectFirst');
        else timeline.pasteKeyframe();
      },
    };
  }, [store, timeline, scene]);
}

export type KeyframeCommands = ReturnType<typeof useKeyframeCommands>;
