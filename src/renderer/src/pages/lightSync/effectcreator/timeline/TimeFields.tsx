/*
 * Three controls of the timeline that deal in whole milliseconds: the current time, the length of
 * the animation, and a button that cuts the length. What is typed stays in the component as text
 * and reaches the timeline model only when it is confirmed or the field is left. The way back
 * differs: the length comes through the store, while the current time is written straight into its
 * span.
 */
import { Check, Pen, Scissors } from 'lucide-react';
import { type KeyboardEvent, useId, useRef, useState } from 'react';
import { useStore } from 'zustand';
import { DEFAULT_DURATION } from '@/components/stage';
import { Button, IconButton, TextField, Tooltip } from '@/components/ui';
import { type EffectCreatorModel, limitDuration } from '../editor';
import { texts } from '../texts';
import { formatTime, useTimeline } from './time';

const t = texts.timeline;
const onlyDigits = /^\d*$/;

/** The current time; a click lets one type it. */
export function CurrentTime({ editor }: { editor: EffectCreatorModel }) {
  const { timeline } = editor;
  const [typed, setTyped] = useState<string | null>(null);
  const shown = useRef<HTMLSpanElement>(null);
  const shownId = useId();
  // While the field is open the span is gone and the ref is null, so a time that changes then is
  // not written anywhere.
  useTimeline(editor, ({ currentTime }) => {
    if (shown.current) shown.current.textContent = formatTime(currentTime);
  });
  if (typed === null) {
    return (
      <button
        type="button"
        className="ui-field sm"
        aria-label={t.currentTime}
        aria-describedby={shownId}
        onClick={() => setTyped(String(Math.round(timeline.state.currentTime)))}
      >
        <Pen size={14} />
        <span ref={shown} id={shownId}>{formatTime(timeline.state.currentTime)}</span>
      </button>
    );
  }
  const type = (text: string) => {
    // Text with anything but digits is dropped and the field keeps what it had. A number past the
    // end becomes the end: with a duration of 5000, typing 7000 leaves 5000.
    if (onlyDigits.test(text))
      setTyped(Number(text) > timeline.state.duration ? String(timeline.state.duration) : text);
  };
  const confirm = () => {
    // Empty text counts as 0 here, so Enter on an empty field goes to the start, while leaving it
    // empty changes nothing.
    timeline.setCurrentTime(Number(typed));
    setTyped(null);
  };
  const press = (event: KeyboardEvent) => {
    if (event.key === 'Enter') confirm();
    // Going to a time is no step: undo would take the one before it too.
    const isUndo = (event.ctrlKey || event.metaKey) && !event.shiftKey && event.key.toLowerCase() === 'z';
    // The page's shortcuts listen on window, so stopping the event here keeps the key from them.
    if (isUndo) event.stopPropagation();
    if (isUndo || event.key === 'Escape') setTyped(null);
  };
  return (
    <TextField
      size="sm"
      name={t.currentTime}
      value={typed}
      placeholder="0"
      inputMode="numeric"
      autoFocus
      unit="ms"
      data-escape=""
      onFocus={({ target }) => target.select()}
      onValueChange={type}
      onBlur={() => (typed ? confirm() : setTyped(null))}
      onKeyDown={press}
      end={
        // Leaves the focus in the field, which would give up an empty time.
        <IconButton
          look="ghost"
          size="sm"
          name={t.confirm}
          onMouseDown={(event) => event.preventDefault()}
          onClick={confirm}
        >
          <Check size={14} />
        </IconButton>
      }
    />
  );
}

/** Takes effect when it is left. */
export function Duration({ editor: { store, timeline } }: { editor: EffectCreatorModel }) {
  const duration = useStore(store, (state) => state.timeline.duration);
  // The text is kept with the duration it was typed over. Once the store has another duration, the
  // field shows that one instead.
  const [typed, setTyped] = useState<{ text: string; duration: number } | null>(null);
  const commit = () => {
    // Empty text and 0 both give the default duration.
    if (typed) timeline.setDuration(limitDuration(Number(typed.text) || DEFAULT_DURATION));
    setTyped(null);
  };
  return (
    <TextField
      size="sm"
      name={t.duration}
      inputMode="numeric"
      unit="ms"
      value={typed?.duration === duration ? typed.text : String(duration)}
      onValueChange={(text) => onlyDigits.test(text) && setTyped({ text, duration })}
      onBlur={commit}
    />
  );
}

export function Crop({ editor: { store, timeline } }: { editor: EffectCreatorModel }) {
  // The selector gives a boolean, so playing redraws the button only when the end is reached or
  // left, not with each frame.
  const isAtEnd = useStore(store, ({ timeline: { currentTime, duration } }) => currentTime >= duration);
  return (
    <Tooltip tip={t.cropTip} side="bottom">
      <Button
        look="ghost"
        size="sm"
        disabled={isAtEnd}
        onClick={() => timeline.setDuration(Math.round(timeline.state.currentTime))}
      >
        <Scissors size={14} />
        {t.crop}
      </Button>
    </Tooltip>
  );
}
