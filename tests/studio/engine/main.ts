/*
 * Puts functions on `window` that build an editor or a preview on the page's `#canvas` element,
 * read back pixels from it and time its drawing. The current editor and preview are kept in module
 * variables, so the readers work on whichever was made last and need the matching `newEditor` or
 * `newPreview` call first. The two measuring functions start with a new preview of their own,
 * replacing the current one, and alternate plain and loaded frames so both kinds run under similar
 * conditions.
 */
import { Rect, Run } from 'leafer-ui';
import { cameraCapturerService, screenCapturerService } from '@/apis/capture';
import { makeKeyboard, readPixels, STAGE_SIZE } from '@/components/stage';
import { EffectCreatorModel } from '@/pages/lightSync/effectcreator/editor';
import { MaterialPreviewModel } from '@/pages/lightSync/preview/engine';
import { resetIdCounter } from '@/pages/lightSync/effectcreator/catalogue';

declare global {
  interface Window {
    /** An editor with an empty canvas; it counts its shapes from 1. */
    newEditor: () => EffectCreatorModel;
    /** What its canvas shows at a place. */
    colourAt: (x: number, y: number) => number[];
    /** One number for all that its canvas shows. */
    pictureSum: () => number;
    /** An empty preview, and what its stage shows at a place. */
    newPreview: () => MaterialPreviewModel;
    previewAt: (x: number, y: number) => number[];
    /** How long the preview takes for one frame of so many lights, and how long the picture alone takes, in ms. */
    measureSampling: (lights: number, frames: number) => Promise<{ ours: number[]; bare: number[] }>;
    /** How long the picture takes of shapes that glow, and of the same without their glow, in ms. */
    measureGlow: (shapes: number, frames: number) => Promise<{ ours: number[]; bare: number[] }>;
    /** How many drawings the library remembers. */
    notesOfDrawings: () => number;
    captures: { screen: typeof screenCapturerService; camera: typeof cameraCapturerService };
  }
}

const QUIET = 4;
let last: EffectCreatorModel | undefined;
window.newEditor = () => {
  // The old scene goes first because the new one mounts on the same element. The id counter is
  // reset before the new model exists, so equal steps give equal ids in each editor.
  last?.destroyScene();
  resetIdCounter();
  last = new EffectCreatorModel({ ...STAGE_SIZE, quietInterval: QUIET });
  last.initScene(document.querySelector<HTMLElement>('#canvas')!);
  return last;
};
window.colourAt = (x, y) => {
  // Four bytes per pixel, row by row, so `x` and `y` must be whole numbers inside the stage.
  // Spreading the view gives a plain array that no longer refers to the pixel buffer.
  const at = 4 * (y * STAGE_SIZE.width + x);
  return [...readPixels(last!.scene.stage!.app).subarray(at, at + 4)];
};
window.pictureSum = () => {
  const { app } = last!.scene.stage!;
  // Edges that were drawn in parts differ a little.
  app.tree.forceRender(undefined, true);
  // Each pixel is read as one 32-bit number and the sum wraps to 32 bits. Order counts: pixels 1,
  // 2 give 33, but 2, 1 give 63. Equal pictures give equal sums, though different ones could
  // collide.
  return new Uint32Array(readPixels(app).buffer).reduce((sum, pixel) => (Math.imul(sum, 31) + pixel) | 0, 0);
};

let preview: MaterialPreviewModel | undefined;
window.newPreview = () => {
  preview?.close();
  preview?.stage.destroyStage();
  preview = new MaterialPreviewModel();
  preview.stage.initStage(document.querySelector<HTMLElement>('#canvas')!);
  // This canvas is never attached to the page; `previewAt` hands it to `readPixels` together with
  // the app.
  preview.stage.initOverlayCanvas(document.createElement('canvas'));
  return preview;
};
window.previewAt = (x, y) => {
  const { kit, overlay } = preview!.stage;
  const at = 4 * (y * STAGE_SIZE.width + x);
  return [...readPixels(kit!.app, overlay!.canvas).subarray(at, at + 4)];
};
window.notesOfDrawings = () => Object.keys(Run.idMap).length;
window.captures = { screen: screenCapturerService, camera: cameraCapturerService };

const nextPicture = () => new Promise(requestAnimationFrame);

/**
 * Only synchronous work is measured: a promise returned by `act` is not awaited. If `act` throws,
 * nothing is added to the list.
 */
const time = (list: number[], act: () => void) => {
  const start = performance.now();
  act();
  list.push(performance.now() - start);
};

window.measureSampling = async (lights, frames) => {
  const { stage, keyboards, materials, lightSync } = window.newPreview();
  const shapes = Array.from({ length: 20 }, (_, at) => ({
    id: `obj_${at}`,
    type: 'ellipse',
    name: '',
    data: { x: 35 * at, y: 20 * at, width: 150, height: 90, fill: `hsl(${18 * at}, 100%, 50%)` },
  }));
  // Each shape travels to its mirrored place, so the picture changes with time: the second one
  // goes from x 35, y 20 to x 665, y 380.
  const moves = shapes.map(({ id, data }) => [
    id,
    [{ time: 0, properties: data }, { time: 3000, properties: { ...data, x: 700 - data.x, y: 400 - data.y } }],
  ]);
  materials.loadMaterialForPreview(
    { objects: shapes, timeline: { duration: 3000, keyframes: Object.fromEntries(moves) } } as never,
  );
  // Lights sit in rows of 40 with a pitch of 9, and their offsets step by 3. Light 40 starts the
  // second row at x 6, y 15 with offset 120.
  const places = Array.from({ length: lights }, (_, at) => ({
    offset: 3 * at,
    x: 6 + 9 * (at % 40),
    y: 6 + 9 * Math.floor(at / 40),
    width: 8,
    height: 8,
  }));
  const model = makeKeyboard('0', places, { cornerRadius: 1, margin: 2 }, { scale: 2 });
  stage.kit!.app.sky.add(model.container);
  const times = { ours: [] as number[], bare: [] as number[] };
  keyboards.registry.set('0', { ...model, id: '0' } as never);
  // Even frames time the bare read and odd frames the light update, so each list ends with
  // `frames` entries. Moving the timeline stays outside the timed part; it wraps at 3000, so frame
  // 188 is at 8.
  for (let frame = 0; frame < 2 * frames; frame++) {
    materials.setCurrentTime((16 * frame) % 3000);
    // The method is passed without its object, so it must not rely on the caller to supply `this`.
    if (frame % 2) time(times.ours, lightSync.updateKeyboardLights);
    else time(times.bare, () => readPixels(stage.kit!.app));
    await nextPicture();
  }
  return times;
};

window.measureGlow = async (count, frames) => {
  const { app } = window.newPreview().stage.kit!;
  const shapes = Array.from({ length: count }, (_, at) => {
    const place = { x: 20 + 75 * (at % 10), y: 20 + 45 * Math.floor(at / 10) };
    return new Rect({ ...place, width: 20, height: 25, fill: '#ffcc66' });
  });
  app.tree.add(shapes);
  const times = { ours: [] as number[], bare: [] as number[] };
  for (let frame = 0; frame < 2 * frames; frame++) {
    const glow = frame % 2 ? { x: 0, y: 0, blur: 16, color: '#ff9922' } : undefined;
    // The opacity changes on every frame, with or without glow, so neither kind repeats the frame
    // before. Five steps against two kinds means ten frames give both kinds every opacity from 0.4
    // to 0.8; frame 7 glows at 0.6.
    for (const shape of shapes) shape.set({ opacity: 0.4 + (frame % 5) / 10, shadow: glow });
    time(glow ? times.ours : times.bare, () => readPixels(app));
    await nextPicture();
  }
  return times;
};
