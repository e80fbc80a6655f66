import { memo, type MouseEvent, type PointerEvent, useEffect, useRef } from 'react';
import { usesMouse } from '@/components/shell';
import { cn } from '@/components/ui';
import type { Keyframe } from '@/data/materials';
import { ShapeTypes } from '../catalogue';
import type { EditorShape, EffectCreatorModel } from '../editor';
import type { HoverTime } from './HoverTime';
import { formatTime, shareAt } from './time';

interface TrackProps {
  editor: EffectCreatorModel;
  shape: EditorShape;
  keyframes: readonly Keyframe[];
  duration: number;
  isSelected: boolean;
  /** -1 when no keyframe of this shape is selected. */
  selectedIndex: number;
  hover: HoverTime;
  onMenu: (place: { x: number; y: number }) => void;
}

/** Closer than this, in pixels, keyframes lie on one another. */
const CLOSE = 1.5;

const percent = (share: number) => `${100 * share}%`;
const indexOf = ({ target }: MouseEvent) => {
  const { index } = (target as HTMLElement).dataset;
  return index === undefined ? null : Number(index);
};

/** A shape's name and its keyframes along the time. */
export const Track = memo((props: TrackProps) => {
  const { editor, shape: { id, type, name }, keyframes, duration, isSelected, selectedIndex, hover, onMenu } = props;
  const { timeline } = editor;
  const { icon: Icon } = ShapeTypes[type];
  const row = useRef<HTMLLIElement>(null);
  useEffect(() => {
    if (isSelected) row.current?.scrollIntoView({ block: 'nearest' });
  }, [isSelected]);

  const share = (time: number) => Math.min(1, time / duration);
  /** The last of keyframes that are close together covers the others: the mouse means the nearest, or the selected one. */
  const underMouse = (event: MouseEvent) => {
    if (indexOf(event) === null) return null;
    const { left, width } = event.currentTarget.getBoundingClientRect();
    const places = keyframes.filter(({ time }) => time <= duration).map(({ time }) => left + width * share(time));
    const distances = places.map((place) => Math.abs(place - event.clientX));
    const nearest = distances.indexOf(Math.min(...distances));
    const together = [...places.keys()].filter((index) => Math.abs(places[index] - places[nearest]) < CLOSE);
    const at = together.indexOf(selectedIndex);
    if (at < 0) return nearest;
    // Another click takes the next one.
    return together[(at + (event.detail === 1 ? 1 : 0)) % together.length];
  };

  /** Keys go on with the one that is selected, not with the one that covers it. */
  const choose = ({ currentTarget }: MouseEvent, index: number) => {
    currentTarget.querySelector<HTMLElement>(`[data-index="${index}"]`)?.focus({ preventScroll: true });
    timeline.selectKeyframe(id, index);
  };
  const click = (event: MouseEvent) => {
    // Keys click without a place, and a screen reader in the middle of the keyframe that it means.
    const index = event.detail && usesMouse() ? underMouse(event) : indexOf(event);
    if (index !== null) return choose(event, index);
    timeline.setCurrentTime((shareAt(event.clientX, event.currentTarget) ?? 0) * duration);
    editor.selectObject(id);
    timeline.deselectKeyframe();
  };
  const openMenu = (event: MouseEvent) => {
    const index = event.button < 0 ? indexOf(event) : underMouse(event);
    if (index === null) return;
    event.preventDefault();
    choose(event, index);
    hover.hide();
    onMenu({ x: event.clientX, y: event.clientY });
  };
  const move = (event: PointerEvent) => {
    const index = underMouse(event);
    const time = index === null ? (shareAt(event.clientX, event.currentTarget) ?? 0) * duration : keyframes[index].time;
    hover.show(time, event.clientX, event.currentTarget);
  };
  const ends = keyframes.length > 1
    && { left: percent(share(keyframes[0].time)), right: percent(1 - share(keyframes.at(-1)!.time)) };
  return (
    <li ref={row} className={cn('timeline-track', isSelected && 'is-selected')}>
      <button type="button" className="name" aria-pressed={isSelected} onClick={() => editor.selectObject(id)}>
        <Icon size={14} />
        <span>{name}</span>
      </button>
      <div className="keys" onClick={click} onContextMenu={openMenu} onPointerMove={move} onPointerLeave={hover.hide}>
        {ends && <i style={ends} />}
        {keyframes.map(({ time }, index) =>
          time <= duration && (
            <button
              key={time}
              type="button"
              data-index={index}
              aria-label={formatTime(time)}
              aria-pressed={index === selectedIndex}
              className={index ? undefined : 'first'}
              style={{ left: percent(share(time)) }}
            />
          )
        )}
      </div>
    </li>
  );
});
