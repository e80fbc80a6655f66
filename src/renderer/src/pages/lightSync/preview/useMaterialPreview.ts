/*
 * Creates one preview model per mounted page and ties it to the page's elements: the effect
 * attaches stage and overlay once they exist, and its cleanup closes the model before taking the
 * stage away from it.
 */
import { type RefObject, useEffect, useRef, useState } from 'react';
import { MaterialPreviewModel } from './engine';

interface Surfaces {
  stage: RefObject<HTMLDivElement | null>;
  overlay: RefObject<HTMLCanvasElement | null>;
}

/** What plays, for the life of the page, and the elements that show it. */
export function useMaterialPreview(): [MaterialPreviewModel, Surfaces] {
  const [preview] = useState(() => new MaterialPreviewModel());
  const stage = useRef<HTMLDivElement>(null);
  const overlay = useRef<HTMLCanvasElement>(null);
  useEffect(() => {
    preview.stage.initStage(stage.current!);
    preview.stage.initOverlayCanvas(overlay.current);
    return () => {
      preview.close();
      preview.stage.destroyStage();
      preview.stage.initOverlayCanvas(null);
    };
  }, [preview]);
  return [preview, { stage, overlay }];
}
