import { Lock, LockOpen } from 'lucide-react';
import type { RefObject } from 'react';
import { useStore } from 'zustand';
import { CyberRouteLoading } from '@/components/shell';
import { STAGE_SIZE } from '@/components/stage';
import { IconButton } from '@/components/ui';
import type { MaterialPreviewModel } from './engine';
import './stageArea.css';
import { texts } from './texts';

const GAP = 6;
const SIZE = 28;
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

interface StageAreaProps {
  preview: MaterialPreviewModel;
  stage: RefObject<HTMLDivElement | null>;
  overlay: RefObject<HTMLCanvasElement | null>;
  isLoading: boolean;
}

export const StageArea = ({ preview, stage, overlay, isLoading }: StageAreaProps) => (
  <section className="stage-area">
    <p className="ui-help">{texts.hint}</p>
    <div className="box">
      <canvas ref={overlay} />
      <div ref={stage} role="img" aria-label={texts.stage} />
      <RatioLock preview={preview} />
      {isLoading && <CyberRouteLoading />}
    </div>
  </section>
);
