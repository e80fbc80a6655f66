import { type MouseEvent, type PointerEvent, type RefObject, useRef } from 'react';
import { finishTyping } from '@/lib/finishTyping';
import type { EffectCreatorModel } from '../editor';
import { formatTime, shareAt, useTimeline } from './time';

interface PlayheadProps {
  editor: EffectCreatorModel;
  ruler: RefObject<HTMLElement | null>;
  onDrag: (isDragging: boolean) => void;
  /** Where it covers the ruler, a click is the ruler's. */
  onClick: (event: MouseEvent) => void;
}

/** The line at the current time. A drag pauses, and sets the time until the button is released, wherever that is. */
export function Playhead({ editor, ruler, onDrag, onClick }: PlayheadProps) {
  const { timeline } = editor;
  const playhead = useRef<HTMLDivElement>(null);
  const badge = useRef<HTMLElement>(null);
  useTimeline(editor, ({ currentTime, duration }) => {
    playhead.current!.style.setProperty('--at', `${(100 * currentTime) / duration}%`);
    badge.current!.textContent = formatTime(currentTime);
  });
  const press = (event: PointerEvent) => {
    if (event.button !== 0) return;
    finishTyping();
    event.preventDefault();
    event.currentTarget.setPointerCapture(event.pointerId);
    timeline.pauseAnimation();
    onDrag(true);
  };
  const move = (event: PointerEvent) => {
    // The page may be left in the middle of a drag.
    if (!ruler.current || !event.currentTarget.hasPointerCapture(event.pointerId)) return;
    const share = shareAt(event.clientX, ruler.current);
    if (share !== null) timeline.setCurrentTime(share * timeline.state.duration);
  };
  return (
    <div ref={playhead} className="playhead">
      <div onPointerDown={press} onPointerMove={move} onLostPointerCapture={() => onDrag(false)} onClick={onClick}>
        <i />
        <span />
      </div>
      <b ref={badge} />
    </div>
  );
}
