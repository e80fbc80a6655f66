/*
 * Lays out the stage: the canvas over it, a focusable frame for each selected keyboard, the ratio
 * lock and the loading cover. The stage and overlay elements belong to the caller, who gets them
 * through refs. What is selected comes from the connections' store, the place of the lock from the
 * preview's store, and moves by key go to the preview's keyboards.
 */
import { Lock, LockOpen } from 'lucide-react';
import { type KeyboardEvent, type RefObject, useState } from 'react';
import { useStore } from 'zustand';
import { CyberRouteLoading } from '@/components/shell';
import { STAGE_SIZE } from '@/components/stage';
import { IconButton } from '@/components/ui';
import { arrowSteps } from '@/lib/arrowSteps';
import type { PreviewConnections } from './devices/PreviewConnections';
import type { MaterialPreviewModel } from './engine';
import './stageArea.css';
import { texts } from './texts';

const GAP = 6;
const SIZE = 28;
/**
 * Keeps the lock and its gap inside the stage. On a side of 100 the last place is 100 - 28 - 6 =
 * 66, so 90 becomes 66, and -10 becomes 0.
 */
const onStage = (at: number, size: number) => Math.max(0, Math.min(size - SIZE - GAP, at));

/** Beside the keyboard that is selected. */
function RatioLock({ preview }: { preview: MaterialPreviewModel }) {
  const place = useStore(preview.store, (state) => state.activeDeviceOverlay);
  const isLocked = useStore(preview.store, (state) => state.lockRatioState);
  if (!place) return null;
  return (
    <IconButton
      className="lock"
      name={isLocked ? texts.ratio.locked : texts.ratio.free}
      aria-pressed={isLocked}
      style={{ left: onStage(place.right + GAP, STAGE_SIZE.width), top: onStage(place.top, STAGE_SIZE.height) }}
      onClick={preview.stage.toggleLockRatio}
    >
      {isLocked ? <Lock size={14} /> : <LockOpen size={14} />}
    </IconButton>
  );
}

const STEP = 5;
const LARGE_STEP = 50;

interface KeyboardMoverProps extends Pick<MaterialPreviewModel, 'keyboards'> {
  id: string;
  label: string;
}

/** Moves a keyboard by the arrow keys, and shows which one that is. */
function KeyboardMover({ id, label, keyboards }: KeyboardMoverProps) {
  // Unknown until the first focus, when a move by 0, 0 asks for the place without changing it.
  // Until then the frame has no inline style.
  const [place, setPlace] = useState<ReturnType<typeof keyboards.move>>();
  const press = (event: KeyboardEvent) => {
    const step = arrowSteps[event.key];
    // Other keys keep their usual effect, so Tab still leads out of the frame.
    if (!step) return;
    event.preventDefault();
    // A way of [1, 0] moves by [5, 0], and with Shift by [50, 0].
    const [x, y] = step.map((way) => way * (event.shiftKey ? LARGE_STEP : STEP));
    // The frame follows the place that `move` gives back, not a sum of its own.
    setPlace(keyboards.move(id, x, y));
  };
  const [x, y] = [place?.x ?? 0, place?.y ?? 0].map(Math.round);
  return (
    <div
      className="keyboard"
      role="slider"
      tabIndex={0}
      aria-label={label}
      aria-valuenow={x}
      aria-valuetext={`${x}, ${y}`}
      style={place && { left: x, top: y, width: place.width, height: place.height }}
      onFocus={() => setPlace(keyboards.move(id, 0, 0))}
      onKeyDown={press}
    />
  );
}

interface StageAreaProps {
  preview: MaterialPreviewModel;
  connections: PreviewConnections;
  stage: RefObject<HTMLDivElement | null>;
  overlay: RefObject<HTMLCanvasElement | null>;
  isLoading: boolean;
}

export function StageArea({ preview, connections, stage, overlay, isLoading }: StageAreaProps) {
  // `ids` and `labels` run in parallel, so the loop below goes over all ids and leaves out the
  // unselected ones inside; filtering first would shift `at` and give keyboards the wrong labels.
  const { ids, labels, selectedDeviceIds } = useStore(connections.store);
  return (
    <section className="stage-area">
      <p className="ui-help">{texts.hint}</p>
      <div className="box">
        <canvas ref={overlay} />
        <div ref={stage} role="img" aria-label={texts.stage} />
        {ids.map((id, at) =>
          selectedDeviceIds.includes(id) && (
            <KeyboardMover key={id} id={id} label={labels[at]} keyboards={preview.keyboards} />
          )
        )}
        <RatioLock preview={preview} />
        {isLoading && <CyberRouteLoading />}
      </div>
    </section>
  );
}
