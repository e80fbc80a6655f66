import {
  Editor,
  EditorEvent,
  EditorMoveEvent,
  EditorRotateEvent,
  EditorScaleEvent,
  EditorSkewEvent,
} from '@leafer-in/editor';
import { App, Run } from 'leafer-ui';

export { DragEvent, Group, PointerEvent, PropertyEvent, Rect, Text, type UI } from 'leafer-ui';
export { EditorEvent };

/** In pixels of the canvas, which is never scaled. */
export const STAGE_SIZE = { width: 800, height: 500 };

/** What the user's handles do to an element. */
export const HANDLE_EVENTS = [
  EditorMoveEvent.MOVE,
  EditorScaleEvent.SCALE,
  EditorRotateEvent.ROTATE,
  EditorSkewEvent.SKEW,
];

/** Each of them comes before the one above. */
export const BEFORE_HANDLE_EVENTS = [
  EditorMoveEvent.BEFORE_MOVE,
  EditorScaleEvent.BEFORE_SCALE,
  EditorRotateEvent.BEFORE_ROTATE,
  EditorSkewEvent.BEFORE_SKEW,
];

/** Taps follow one another within this time, in ms. The library's own is too short for people. */
const DOUBLE_TAP = 300;

// The library notes when each layout and drawing began, and never strikes a note out: within a day they fill the page.
Object.assign(Run, { start: () => 0, end() {} });

const handles = {
  stroke: '#ffffff',
  strokeWidth: 1.5,
  pointFill: '#ffffff',
  pointSize: 10,
  pointRadius: 1.5,
  point: { stroke: 'rgba(0, 0, 0, 0.4)', strokeWidth: 1 },
  circle: { width: 12, height: 12, cornerRadius: 6, fill: '#ffffff', stroke: 'rgba(0, 0, 0, 0.4)', strokeWidth: 1 },
  circleDirection: 'top',
  circleMargin: 18,
} as const;

export interface Stage {
  /** `tree` holds what is played, `sky` what lies over it. */
  app: App;
  /** Shows the handles of one element, `target`. Cancel it before that element is removed. */
  editor: Editor;
  close(): void;
}

/** Draws into an empty element of the page; a `<canvas>` would be taken out of it in the end. */
export function openStage(view: HTMLElement, fill = 'transparent', { width, height } = STAGE_SIZE): Stage {
  const app = new App({
    view,
    width,
    height,
    fill,
    pointer: { tapTime: DOUBLE_TAP },
    ground: { type: 'draw' },
    tree: { type: 'draw', contextSettings: { willReadFrequently: true } },
    sky: { type: 'draw' },
  });
  // The library draws shapes with effects on canvases that it uses again. The browser puts drawing off, and keeps a copy of
  // such a canvas for each shape, unless the tree is read before the next one.
  const { canvas, canvasManager, config: { contextSettings } } = app.tree;
  const getCanvas = canvasManager.get.bind(canvasManager);
  canvasManager.get = (size) => {
    canvas.context.getImageData(0, 0, 1, 1);
    return getCanvas(Object.assign({ contextSettings }, size));
  };
  const editor = new Editor({
    keyEvent: false,
    multipleSelect: false,
    boxSelect: false,
    preventEditInner: true,
    ...handles,
  });
  // On a layer of its own, above everything that can be dragged.
  app.addLeafer({ type: 'draw' }).add(app.editor = editor);
  // The library hears only of moves above the canvas.
  const forget = () => (editor.hoverTarget = undefined);
  view.addEventListener('pointerleave', forget);
  const close = () => {
    // The element outlives its stages.
    view.removeEventListener('pointerleave', forget);
    app.destroy(true);
  };
  return { app, editor, close };
}
