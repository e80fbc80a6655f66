import { presetShapes, type Stage, STAGE_SIZE, type UI } from '@/components/stage';
import { limits, PathLength } from '@/workers/presets';

/** Nothing ends the drawing of one shape, so this asks before each. `__world` is where all of it lies, shadows too. */
const isNear = ({ isBranch, __world: { x, y, width, height } }: UI) =>
  isBranch || Math.max(-x, -y, x + width, y + height) <= limits.reach;

const isOnStage = ({ __world: { x, y, width, height } }: UI) =>
  x < STAGE_SIZE.width && y < STAGE_SIZE.height && x + width > 0 && y + height > 0;

const unscaled = new DOMMatrix();

/** Nor the drawing of its dashes. */
function hasTooManyDashes(element: UI): boolean {
  const dashes = element.dashPattern as number[] | undefined;
  if (!dashes) return false;
  const line = new PathLength();
  element.__drawRenderPath(line as never);
  return line.dashes(dashes, unscaled) > limits.stage.pieces;
}

/**
 * The stage for a preset's code. What a picture costs shows only when it is drawn: shapes that were hidden come all at
 * once then, and groups enlarge what is in them. A drawing that takes too long, or would, is cut short and told.
 */
export function boundedShapes({ app }: Stage, end: (limit?: string) => void, leaveOut: (what: string) => void) {
  const { make, ...others } = presetShapes(app);
  let start = 0;
  let cut: ReturnType<typeof setTimeout> | undefined;
  const begin = () => {
    start = performance.now();
  };
  app.tree.on('render.start', begin);

  const bound = (element: UI) => {
    // Nobody presses them, and asking which one lies under the mouse costs as much as drawing.
    element.__hit = () => false;
    const render = element.__render;
    element.__render = function(canvas, options) {
      if (performance.now() - start > limits.stage.patience) cut ??= setTimeout(end);
      else if (hasTooManyDashes(element)) cut ??= setTimeout(end, 0, 'too many dashes');
      if (cut) return;
      if (!isNear(element)) return isOnStage(element) ? leaveOut('shape too large') : undefined;
      render.call(element, canvas, options);
      // A browser draws only what somebody looks at.
      canvas.context.getImageData(0, 0, 1, 1);
    };
  };

  return {
    ...others,
    make(kind: Parameters<typeof make>[0]) {
      const shape = make(kind);
      bound(shape.element);
      return shape;
    },
    end() {
      clearTimeout(cut);
      app.tree.off('render.start', begin);
    },
  };
}
