import { ChevronRight, Plus } from 'lucide-react';
import { type CSSProperties, type KeyboardEvent, type PointerEvent, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import type { DksMark, DksStage } from '@shared/keyboard';
import { withMark } from '../state/editor';
import { useAdvancedKeyPage, useEditor } from '../state/page';

const LAST = 3;
/** Pixels; a press that moves less is a click. */
const STILL = 3;

interface Drag {
  pressedAt: number;
  /** The left edge of the bar. */
  left: number;
  icon: number;
  /** From one stage to the next. */
  pitch: number;
  isMoving: boolean;
}

/** How many stages the end of a bar is away: it arrives halfway over the gap before a stage. */
const stagesReached = (distance: number, { icon, pitch }: Pick<Drag, 'icon' | 'pitch'>, most: number) =>
  Math.max(0, Math.min(most, Math.floor((distance + (pitch - icon) / 2) / pitch)));

/**
 * Draws out the end of a bar. Only its element changes until it is let go: short of the next stage it is a tap. `most` is
 * how many stages are free.
 */
function useBarEnd(from: DksStage, most: number, onEnd: (mark: DksMark) => void) {
  const drag = useRef<Drag>(null);
  const finish = (event: PointerEvent<HTMLElement>) => {
    const ended = drag.current;
    drag.current = null;
    event.currentTarget.parentElement!.style.width = '';
    return ended?.isMoving ? ended : undefined;
  };
  return {
    onPointerDown(event: PointerEvent<HTMLElement>) {
      if (event.button !== 0 || most === 0) return;
      const bar = event.currentTarget.parentElement!;
      const icon = event.currentTarget.offsetWidth;
      event.currentTarget.setPointerCapture(event.pointerId);
      drag.current = {
        pressedAt: event.clientX,
        left: bar.getBoundingClientRect().left,
        icon,
        pitch: (bar.parentElement!.clientWidth - icon) / LAST,
        isMoving: false,
      };
    },
    onPointerMove(event: PointerEvent<HTMLElement>) {
      const now = drag.current;
      if (!now || (!now.isMoving && Math.abs(event.clientX - now.pressedAt) < STILL)) return;
      now.isMoving = true;
      const width = Math.max(now.icon, Math.min(event.clientX - now.left + now.icon / 2, most * now.pitch));
      event.currentTarget.parentElement!.style.width = `${width}px`;
    },
    onPointerUp(event: PointerEvent<HTMLElement>) {
      const ended = finish(event);
      if (!ended) return;
      onEnd({ from, to: from + stagesReached(event.clientX - ended.left, ended, most) as DksStage });
      // The release is a click too, and a click takes the bar away.
      window.addEventListener('click', (click) => click.stopPropagation(), { capture: true, once: true });
    },
    onLostPointerCapture: finish,
  };
}

interface DKSCircleSliderProps {
  row: number;
  stage: DksStage;
  /** What the four moments are called. */
  names: readonly string[];
}

const steps: Readonly<Record<string, number>> = { ArrowLeft: -1, ArrowRight: 1 };

/**
 * One moment of a row: a button that puts a mark there, and the mark, which can be drawn out to a later moment. There
 * is none under a bar that passes it; where a bar ends, the next mark can begin.
 */
export function DKSCircleSlider({ row, stage, names }: DKSCircleSliderProps) {
  const { t } = useTranslation();
  const page = useAdvancedKeyPage();
  const marks = useEditor((editor) => editor.marks[row]);
  const mark = marks.find(({ from }) => from === stage);
  const next = Math.min(...marks.map(({ from }) => from).filter((from) => from > stage));
  const put = (changed?: DksMark) => page.change((editor) => withMark(editor, row, stage, changed));
  const most = Math.min(next, LAST) - stage;
  const end = useBarEnd(stage, most, put);
  const pressedAt = useRef(0);
  const span = (mark?.to ?? stage) - stage;
  const title = names[stage];
  const drawOut = ({ key }: KeyboardEvent) => {
    const to = Math.min(span + (steps[key] ?? 0), most);
    if (mark && to >= 0 && to !== span) put({ from: stage, to: stage + to as DksStage });
  };
  if (!mark && marks.some(({ from, to }) => from < stage && stage < to)) return null;
  return (
    <>
      <button
        type="button"
        className="stage"
        aria-pressed={Boolean(mark)}
        title={title}
        aria-label={t('keyboardDriver.advancedKey.dks.expandAriaLabel')}
        aria-description={span ? `${title} – ${names[stage + span]}` : title}
        aria-keyshortcuts={mark && 'ArrowLeft ArrowRight'}
        style={{ '--from': stage } as CSSProperties}
        onKeyDown={drawOut}
        onClick={() => put(mark ? undefined : { from: stage, to: stage })}
      >
        <Plus size={14} />
      </button>
      {mark && (
        <span
          className="bar"
          title={title}
          style={{ '--from': stage, '--span': span } as CSSProperties}
          onPointerDown={({ clientX }) => (pressedAt.current = clientX)}
          onClick={({ clientX }) => Math.abs(clientX - pressedAt.current) < STILL && put()}
        >
          <i {...end}>{most > 0 && <ChevronRight size={14} />}</i>
        </span>
      )}
    </>
  );
}
