/*
 * Puts the timeline together: the bar, one track for each shape, the ruler, the playhead, the
 * label that follows the pointer, and the menu of a keyframe. Places on the ruler are turned into
 * times here and passed to the timeline model. A track reports where its menu was asked for, and
 * the panel keeps that place until the menu closes. Bar and menu share one set of commands, and
 * tracks and ruler share one hover label.
 */
import { Clipboard, Copy, Film, Trash2 } from 'lucide-react';
import { type MouseEvent, type PointerEvent, useMemo, useRef, useState } from 'react';
import { useStore } from 'zustand';
import { cn, Menu, MenuItem, MenuLine } from '@/components/ui';
import type { EffectCreatorModel } from '../editor';
import { texts } from '../texts';
import { HoverTime } from './HoverTime';
import { Playhead } from './Playhead';
import { formatTick, shareAt } from './time';
import { TimelineBar } from './TimelineBar';
import './timelinePanel.css';
import { Track } from './Track';
import { type KeyframeCommands, useKeyframeCommands } from './useKeyframeCommands';

const t = texts.timeline;
/**
 * One empty list for all shapes without keyframes. Track is memoised, and a new list at each
 * render would make it draw again for nothing.
 */
const none: readonly never[] = [];
/** Every fifth of them has its time. */
const TICKS = 30;

function Tracks(
  { editor, hover, onMenu }: {
    editor: EffectCreatorModel;
    hover: HoverTime;
    onMenu: (place: { x: number; y: number }) => void;
  },
) {
  // Each value is selected by itself, so a change of the current time alone does not render the
  // tracks.
  const objects = useStore(editor.store, (state) => state.objects);
  const selectedId = useStore(editor.store, (state) => state.selectedId);
  const keyframes = useStore(editor.store, (state) => state.timeline.keyframes);
  const duration = useStore(editor.store, (state) => state.timeline.duration);
  // Becomes an index for the shape it belongs to and -1 for the others, so the tracks it does not
  // touch keep equal props and are not rendered.
  const selectedKeyframe = useStore(editor.store, (state) => state.timeline.selectedKeyframe);
  if (!objects.size) {
    return (
      <p className="empty">
        <Film size={16} />
        {t.empty}
      </p>
    );
  }
  // The map is listed backwards: the shape that was entered last stands at the top.
  return (
    <ol>
      {[...objects.values()].reverse().map((shape) => (
        <Track
          key={shape.id}
          editor={editor}
          shape={shape}
          keyframes={keyframes.get(shape.id) ?? none}
          duration={duration}
          isSelected={shape.id === selectedId}
          hover={hover}
          onMenu={onMenu}
          selectedIndex={selectedKeyframe?.objectId === shape.id ? selectedKeyframe.keyframeIndex : -1}
        />
      ))}
    </ol>
  );
}

interface KeyframeMenuProps {
  editor: EffectCreatorModel;
  commands: KeyframeCommands;
  /** Where it was asked for; closed without one. */
  place: { x: number; y: number } | null;
  onClose: () => void;
}

/**
 * Copy and delete need no check of their own here, as a track selects the keyframe before it asks
 * for the menu.
 */
function KeyframeMenu({ editor, commands, place, onClose }: KeyframeMenuProps) {
  // Stands before the early return because hooks must run in the same order at every render.
  const canPaste = useStore(editor.store, (state) => state.hasCopiedKeyframe && state.selectedId !== null);
  if (!place) return null;
  // The menu opens against an element, so this span stands in the place of the click, which is
  // given in viewport coordinates.
  const anchor = <span className="anchor" style={{ left: place.x, top: place.y }} />;
  return (
    <Menu open side="top" gap={16} trigger={anchor} onOpenChange={onClose}>
      <MenuItem onSelect={commands.copy}>
        <Copy size={14} />
        {t.copyKeyframe}
      </MenuItem>
      <MenuItem disabled={!canPaste} onSelect={commands.paste}>
        <Clipboard size={14} />
        {t.pasteKeyframe}
      </MenuItem>
      <MenuLine />
      <MenuItem destructive onSelect={commands.remove}>
        <Trash2 size={14} />
        {t.deleteKeyframe}
      </MenuItem>
    </Menu>
  );
}

/** Plays the scene and shows its keyframes. Nothing here is drawn anew while it plays, but the playhead and the time. */
export function TimelinePanel({ editor }: { editor: EffectCreatorModel }) {
  const { store, timeline } = editor;
  // Spreads the ruler's times: with 6000, tick 5 of 30 stands for 1000 and reads 1.0s.
  const duration = useStore(store, (state) => state.timeline.duration);
  const commands = useKeyframeCommands(editor);
  // Made once, so the memoised tracks get the same object at every render.
  const hover = useMemo(() => new HoverTime(), []);
  const ruler = useRef<HTMLDivElement>(null);
  const [isDragging, setIsDragging] = useState(false);
  const [menuPlace, setMenuPlace] = useState<{ x: number; y: number } | null>(null);

  // A quarter of the way along a duration of 4000 gives 1000. A ruler without a width has no
  // share, and the current time is kept.
  const timeAt = ({ clientX }: MouseEvent) => {
    const share = shareAt(clientX, ruler.current!);
    return share === null ? timeline.state.currentTime : share * duration;
  };
  const goThere = (event: MouseEvent) => timeline.setCurrentTime(timeAt(event));
  const closeMenu = () => {
    setMenuPlace(null);
    // Its keyframe has the focus again when it has gone, or the name of the shape when that was deleted.
    requestAnimationFrame(() => {
      // In the selected row the name is pressed too and comes before the keyframes. The last match
      // is therefore the selected keyframe, or the name when there is none. Without a selected row
      // the list is empty and the focus is left alone.
      const pressed = ruler.current?.parentElement?.querySelectorAll<HTMLElement>('.is-selected [aria-pressed=true]');
      [...pressed ?? []].at(-1)?.focus({ preventScroll: true });
    });
  };
  const follow = (event: PointerEvent) => hover.show(timeAt(event), event.clientX, event.currentTarget);
  return (
    <section className={cn('timeline-panel', isDragging && 'is-dragging')} aria-label={t.title}>
      <TimelineBar editor={editor} commands={commands} />
      <div className="axis">
        <Tracks editor={editor} hover={hover} onMenu={setMenuPlace} />
        <div
          ref={ruler}
          className="ruler"
          onClick={goThere}
          onPointerMove={follow}
          onPointerLeave={hover.hide}
        >
          {Array.from({ length: TICKS + 1 }, (_, at) => (at % 5
            ? <i key={at} style={{ left: `${(100 * at) / TICKS}%` }} />
            : <span key={at} style={{ left: `${(100 * at) / TICKS}%` }}>{formatTick((duration * at) / TICKS)}</span>))}
        </div>
        <Playhead editor={editor} ruler={ruler} onDrag={setIsDragging} onClick={goThere} />
      </div>
      <output ref={hover.attach} className="hover" hidden />
      <KeyframeMenu editor={editor} commands={commands} place={menuPlace} onClose={closeMenu} />
    </section>
  );
}
