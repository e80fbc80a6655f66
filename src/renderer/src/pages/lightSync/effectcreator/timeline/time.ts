import { useEffectEvent, useLayoutEffect } from 'react';
import type { EditorTimeline, EffectCreatorModel } from '../editor';

export const formatTime = (time: number) => `${Math.round(time)}ms`;

/** On the ruler, where whole seconds read better. Whoever types what he reads there means the same moment. */
export const formatTick = (time: number) =>
  time >= 1000 ? `${(time / 1000).toFixed(time % 100 ? 2 : 1)}s` : formatTime(time);

interface Axis {
  getBoundingClientRect(): Pick<DOMRect, 'left' | 'width'>;
}

/** How far along an element the pointer is, from 0 to 1; nothing before the element has a width. */
export function shareAt(clientX: number, axis: Axis): number | null {
  const { left, width } = axis.getBoundingClientRect();
  return width ? Math.min(1, Math.max(0, (clientX - left) / width)) : null;
}

/** For what changes with each frame that plays: written into the page without React. */
export function useTimeline({ store }: EffectCreatorModel, write: (timeline: EditorTimeline) => void): void {
  const follow = useEffectEvent(write);
  // Ends before the elements are let go of: the page that is left still pauses.
  useLayoutEffect(() => {
    follow(store.getState().timeline);
    return store.subscribe(({ timeline }, before) => timeline !== before.timeline && follow(timeline));
  }, [store]);
}
