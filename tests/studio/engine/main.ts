import { readPixels, STAGE_SIZE } from '@/components/stage';
import { EffectCreatorModel } from '@/pages/lightSync/effectcreator/editor';
import { resetIdCounter } from '@/pages/lightSync/effectcreator/catalogue';

declare global {
  interface Window {
    /** An editor with an empty canvas; it counts its shapes from 1. */
    newEditor: () => EffectCreatorModel;
    /** What its canvas shows at a place. */
    colourAt: (x: number, y: number) => number[];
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
