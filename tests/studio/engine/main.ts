import { cameraCapturerService, screenCapturerService } from '@/apis/capture';
import { readPixels, STAGE_SIZE } from '@/components/stage';
import { EffectCreatorModel } from '@/pages/lightSync/effectcreator/editor';
import { MaterialPreviewModel } from '@/pages/lightSync/preview/engine';
import { resetIdCounter } from '@/pages/lightSync/effectcreator/catalogue';

declare global {
  interface Window {
    /** An editor with an empty canvas; it counts its shapes from 1. */
    newEditor: () => EffectCreatorModel;
    /** What its canvas shows at a place. */
    colourAt: (x: number, y: number) => number[];
    /** An empty preview, and what its stage shows at a place. */
    newPreview: () => MaterialPreviewModel;
    previewAt: (x: number, y: number) => number[];
    captures: { screen: typeof screenCapturerService; camera: typeof cameraCapturerService };
  }
}

const QUIET = 4;
let last: EffectCreatorModel | undefined;
window.newEditor = () => {
  last?.destroyScene();
  resetIdCounter();
  last = new EffectCreatorModel({ ...STAGE_SIZE, quietInterval: QUIET });
  last.initScene(document.querySelector<HTMLElement>('#canvas')!);
  return last;
};
window.colourAt = (x, y) => {
  const at = 4 * (y * STAGE_SIZE.width + x);
  return [...readPixels(last!.scene.stage!.app).subarray(at, at + 4)];
};

let preview: MaterialPreviewModel | undefined;
window.newPreview = () => {
  preview?.close();
  preview?.stage.destroyStage();
  preview = new MaterialPreviewModel();
  preview.stage.initStage(document.querySelector<HTMLElement>('#canvas')!);
  preview.stage.initOverlayCanvas(document.createElement('canvas'));
  return preview;
};
window.previewAt = (x, y) => {
  const { kit, overlay } = preview!.stage;
  const at = 4 * (y * STAGE_SIZE.width + x);
  return [...readPixels(kit!.app, overlay!.canvas).subarray(at, at + 4)];
};
window.captures = { screen: screenCapturerService, camera: cameraCapturerService };
