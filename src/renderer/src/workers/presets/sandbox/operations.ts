/*
 * Turns the numbers that a preset wrote down into calls on a canvas context. The place of an entry
 * in the table is its code, so `replay` looks the entry up by that number, and the first must keep
 * code 0, on which `replay` changes the surface. It checks that the numbers named by `args` are
 * there, counts `points`, calls `run`, and then acts on `moves` and `draws`. The entries share the
 * limits, counts and clips on the `Surface`, and the paints, texts and waiting work on the
 * `Frame`. An entry that goes beyond a limit throws before the browser gets the costly call.
 */
import type { Context2d } from '@/lib/surface';
import { LimitError } from '../presetError';
import { dashesOn } from './dashes';
import { isSoundFilter } from './filter';
import { limits } from './limits';
import { checkStroke, type Surface, type Surfaces, workOfDashes } from './surfaces';

/** What an operation finds beside its numbers. */
export interface Frame {
  surfaces: Surfaces;
  /** Gradients and patterns by their slot. */
  paints: (CanvasGradient | CanvasPattern)[];
  /**
   * Each call moves on to the next text, so an operation must take exactly as many as were written
   * for it, or all later ones get the wrong text.
   */
  text(): string;
  /** Drawing that nobody has read yet. */
  work: number;
  /** What was beyond a limit, and is not in the picture. */
  missing?: string;
}

/**
 * `a` is the whole list and `i` the place of the code, so the first argument is `a[i + 1]`. `c` is
 * the context of `surface`.
 */
type Run = (c: Context2d, a: Float64Array, i: number, frame: Frame, surface: Surface) => void;

export interface Operation {
  name: string;
  /** The names of its numbers. One that begins with "radius" cannot be negative. */
  args: string[];
  /**
   * Runs after `replay` has counted `points`, so a path that is too long throws before the browser
   * gets the piece, and before `replay` forgets the matrix for `moves`.
   */
  run: Run;
  /** These members of the guest's context are written from this table, the others by hand. A paint can be a gradient. */
  as?: 'method' | 'number' | 'text' | 'paint';
  /** What it adds to the path: a circle is many curves. */
  points?: number;
  /** Changes where everything after it lies, and how large it is. */
  moves?: true;
  /**
   * Marks the surface as unread and adds to the waiting work, which now and then makes `replay`
   * read the surfaces and look at the clock.
   */
  draws?: true;
}

/**
 * Splitting an empty text would give one empty name, and `replay` would then step over one number
 * too many.
 */
const split = (args: string) => (args ? args.split(' ') : []);
const method = (name: string, args: string, run: Run, marks: Partial<Operation> = {}): Operation => ({
  name,
  args: split(args),
  run,
  as: 'method',
  ...marks,
});
/**
 * Without `as`, the entry stays out of `properties`.
 */
const byHand = (name: string, args: string, run: Run, marks: Partial<Operation> = {}): Operation => ({
  name,
  args: split(args),
  run,
  ...marks,
});
const number = (name: string, run: Run): Operation => ({ name, args: ['value'], run, as: 'number' });
/**
 * Takes no numbers, so in the list it is its code alone.
 */
const text = (name: string, run: Run): Operation => ({ name, args: [], run, as: 'text' });

const rule = (value: number) => (value ? 'evenodd' : 'nonzero');
const point = { points: 1 };
const curve = { points: 4 };
const moves = { moves: true } as const;
const circle = { points: 8 };
const draws = { draws: true } as const;

/** The type of a text property that the browser checks by itself. */
const named = (
  name: 'lineCap' | 'lineJoin' | 'textAlign' | 'textBaseline' | 'direction' | 'globalCompositeOperation'
    | 'imageSmoothingQuality' | 'fontKerning' | 'letterSpacing' | 'wordSpacing' | 'font' | 'shadowColor',
) =>
  text(name, (c, _a, _i, frame) => {
    // TypeScript cannot tell which of the properties `name` is, and their types differ, hence the
    // cast.
    (c as unknown as Record<string, string>)[name] = frame.text();
  });

/**
 * Everything that a preset can draw, in the order of its codes. A number list holds the code, then the numbers that
 * `args` names; texts travel beside it.
 */
export const operations: Operation[] = [
  // The replay itself changes the surface.
  byHand('choose', 'surface', () => {}),
  byHand('size', 'surface width height', (_c, a, i, { surfaces }) => surfaces.resize(a[i + 1], a[i + 2], a[i + 3])),
  byHand('drop', 'surface', (_c, a, i, { surfaces }) => surfaces.drop(a[i + 1])),

  method('beginPath', '', (c, _a, _i, _frame, surface) => {
    // The count, the measured path and the browser's own path start anew together: the checks
    // before a fill or stroke judge the browser's path by the other two.
    surface.points = 0;
    surface.path.beginPath();
    c.beginPath();
  }),
  method('closePath', '', (c) => c.closePath(), point),
  method('moveTo', 'x y', (c, a, i) => c.moveTo(a[i + 1], a[i + 2]), point),
  method('lineTo', 'x y', (c, a, i) => c.lineTo(a[i + 1], a[i + 2]), point),
  method(
    'quadraticCurveTo',
    'cx cy x y',
    (c, a, i) => c.quadraticCurveTo(a[i + 1], a[i + 2], a[i + 3], a[i + 4]),
    curve,
  ),
  method(
    'bezierCurveTo',
    'ax ay bx by x y',
    (c, a, i) => c.bezierCurveTo(a[i + 1], a[i + 2], a[i + 3], a[i + 4], a[i + 5], a[i + 6]),
    curve,
  ),
  method(
    'arc',
    'x y radius start end back',
    (c, a, i) => c.arc(a[i + 1], a[i + 2], a[i + 3], a[i + 4], a[i + 5], !!a[i + 6]),
    circle,
  ),
  method('arcTo', 'ax ay bx by radius', (c, a, i) => c.arcTo(a[i + 1], a[i + 2], a[i + 3], a[i + 4], a[i + 5]), curve),
  method(
    'ellipse',
    'x y radiusX radiusY rotation start end back',
    (c, a, i) => c.ellipse(a[i + 1], a[i + 2], a[i + 3], a[i + 4], a[i + 5], a[i + 6], a[i + 7], !!a[i + 8]),
    circle,
  ),
  method('rect', 'x y width height', (c, a, i) => c.rect(a[i + 1], a[i + 2], a[i + 3], a[i + 4]), curve),
  byHand(
    'roundRect',
    'x y width height a b c d',
    (c, a, i) => c.roundRect(a[i + 1], a[i + 2], a[i + 3], a[i + 4], [a[i + 5], a[i + 6], a[i + 7], a[i + 8]]),
    circle,
  ),

  byHand('fill', 'rule', (c, a, i, _frame, { path, points }) => {
    path.checkHeight(points);
    c.fill(rule(a[i + 1]));
  }, draws),
  byHand('clip', 'rule', (c, a, i, _frame, { path, points, clips, size }) => {
    path.checkHeight(points);
    // Only the top entry grows, those below keep what held at their `save`. With 0 on top, no
    // points and size 1 it becomes 1, and a second such clip makes it 2.
    clips.push(clips.pop()! + (1 + points / limits.pointsOfWork) * size);
    if (clips.at(-1)! > limits.clips) throw new LimitError('too many clips');
    c.clip(rule(a[i + 1]));
  }, draws),
  method('stroke', '', (c, _a, _i, frame, surface) => {
    // Throws before the browser strokes, and the work of the dashes comes on top of what `replay`
    // adds for each drawing.
    frame.work += checkStroke(surface);
    c.stroke();
  }, draws),
  method('fillRect', 'x y width height', (c, a, i) => c.fillRect(a[i + 1], a[i + 2], a[i + 3], a[i + 4]), draws),
  method('strokeRect', 'x y width height', (c, a, i, frame, surface) => {
    // The rectangle is not part of the path, so its outline is worked out here: width -30 and
    // height 10 give a length of 80 with 4 lines. Without `Math.abs` a negative side would shorten
    // it.
    addDashes(surface, frame, 2 * (Math.abs(a[i + 3]) + Math.abs(a[i + 4])), 4);
    c.strokeRect(a[i + 1], a[i + 2], a[i + 3], a[i + 4]);
  }, draws),
  method('clearRect', 'x y width height', (c, a, i) => c.clearRect(a[i + 1], a[i + 2], a[i + 3], a[i + 4]), draws),

  method('translate', 'x y', (c, a, i) => c.translate(a[i + 1], a[i + 2]), moves),
  method('rotate', 'angle', (c, a, i) => c.rotate(a[i + 1]), moves),
  method('scale', 'x y', (c, a, i) => c.scale(a[i + 1], a[i + 2]), moves),
  method(
    'transform',
    'ma mb mc md me mf',
    (c, a, i) => c.transform(a[i + 1], a[i + 2], a[i + 3], a[i + 4], a[i + 5], a[i + 6]),
    moves,
  ),
  byHand(
    'setTransform',
    'a b c d e f',
    (c, a, i) => c.setTransform(a[i + 1], a[i + 2], a[i + 3], a[i + 4], a[i + 5], a[i + 6]),
    moves,
  ),
  method('resetTransform', '', (c) => c.resetTransform(), moves),
  method('save', '', (c, _a, _i, _frame, surface) => {
    // `push` gives the new length, and the list starts with one entry that belongs to no save,
    // hence the 1. The copy lets clips after the save grow without changing what `restore` goes
    // back to.
    if (surface.clips.push(surface.clips.at(-1)!) > limits.saves + 1) throw new LimitError('too many saves');
    c.save();
  }),
  byHand('restore', '', (c, _a, _i, _frame, surface) => {
    // A `restore` without a `save` does nothing in the browser either. The first entry has to
    // stay, as `clip`, `save` and `replay` read the last one.
    if (surface.clips.length > 1) surface.clips.pop();
    c.restore();
  }, moves),
  byHand('reset', '', (c, _a, _i, _frame, surface) => {
    // `matrix` is missing here because `replay` clears it for the `moves` mark.
    Object.assign(surface, { clips: [0], points: 0, blurred: false });
    surface.path.beginPath();
    c.reset();
  }, moves),

  number('lineWidth', (c, a, i) => {
    c.lineWidth = a[i + 1];
  }),
  number('globalAlpha', (c, a, i) => {
    c.globalAlpha = a[i + 1];
  }),
  number('shadowBlur', (c, a, i, _frame, surface) => {
    // A larger blur is lowered to the limit and the drawing goes on, while too many clips or saves
    // throw.
    c.shadowBlur = Math.min(a[i + 1], limits.blur);
    surface.blurred = a[i + 1] > 0;
  }),
  number('shadowOffsetX', (c, a, i) => {
    c.shadowOffsetX = a[i + 1];
  }),
  number('shadowOffsetY', (c, a, i) => {
    c.shadowOffsetY = a[i + 1];
  }),
  number('miterLimit', (c, a, i) => {
    c.miterLimit = a[i + 1];
  }),
  number('lineDashOffset', (c, a, i) => {
    c.lineDashOffset = a[i + 1];
  }),
  number('imageSmoothingEnabled', (c, a, i) => {
    c.imageSmoothingEnabled = !!a[i + 1];
  }),

  ...([
    'lineCap',
    'lineJoin',
    'textAlign',
    'textBaseline',
    'direction',
    'globalCompositeOperation',
    'imageSmoothingQuality',
    'fontKerning',
    'letterSpacing',
    'wordSpacing',
    'font',
    'shadowColor',
  ] as const).map(named),
  text('filter', (c, _a, _i, frame, surface) => {
    const filter = frame.text();
    // Keeps the filter that held before and notes only the first one left out. `render` reports it
    // after the frame is drawn.
    if (!isSoundFilter(filter)) return void (frame.missing ??= `filter ${filter}`);
    c.filter = filter;
    surface.blurred = /blur|shadow/i.test(filter);
  }),
  {
    ...text('fillStyle', (c, _a, _i, frame) => {
      // The canvas ignores a text that it cannot read as a colour, and the earlier style stays.
      c.fillStyle = frame.text();
    }),
    as: 'paint',
  },
  {
    ...text('strokeStyle', (c, _a, _i, frame) => {
      c.strokeStyle = frame.text();
    }),
    as: 'paint',
  },
  byHand('setLineDash', '', (c, _a, _i, frame, surface) => {
    // '5,3' becomes [5, 3]. Without the filter an empty text would become a dash of 0 instead of
    // an empty list, which means a solid line.
    c.setLineDash(frame.text().split(',').filter(Boolean).map(Number));
    // Also set for an empty list, since a `restore` can bring earlier dashes back. What they cost
    // is worked out from `getLineDash` when something is stroked.
    surface.dashed = true;
  }),

  byHand('linearGradient', 'slot ax ay bx by', (c, a, i, { paints }) => {
    paints[slot(a[i + 1], paints)] = c.createLinearGradient(a[i + 2], a[i + 3], a[i + 4], a[i + 5]);
  }),
  byHand('radialGradient', 'slot ax ay ar bx by br', (c, a, i, { paints }) => {
    paints[slot(a[i + 1], paints)] = c.createRadialGradient(a[i + 2], a[i + 3], a[i + 4], a[i + 5], a[i + 6], a[i + 7]);
  }),
  byHand('conicGradient', 'slot angle x y', (c, a, i, { paints }) => {
    paints[slot(a[i + 1], paints)] = c.createConicGradient(a[i + 2], a[i + 3], a[i + 4]);
  }),
  byHand('pattern', 'slot surface', (_c, a, i, { surfaces, paints, text }) => {
    // The text is taken even if the surface already has its pattern and `patternOf` gives that one
    // back, so later texts stay in step. From here on `get` refuses the surface.
    paints[slot(a[i + 1], paints)] = surfaces.patternOf(a[i + 2], text());
  }),
  byHand(
    'colorStop',
    'slot at',
    (_c, a, i, frame) => (frame.paints[a[i + 1]] as CanvasGradient).addColorStop(a[i + 2], frame.text()),
  ),
  byHand('fillWith', 'slot', (c, a, i, { paints }) => {
    c.fillStyle = paints[a[i + 1]] ?? '';
  }),
  byHand('strokeWith', 'slot', (c, a, i, { paints }) => {
    c.strokeStyle = paints[a[i + 1]] ?? '';
  }),

  byHand(
    'drawAt',
    'surface x y',
    (c, a, i, { surfaces }) => c.drawImage(surfaces.get(a[i + 1]).context.canvas, a[i + 2], a[i + 3]),
    draws,
  ),
  byHand(
    'drawScaled',
    'surface x y width height',
    (c, a, i, { surfaces }) =>
      c.drawImage(surfaces.get(a[i + 1]).context.canvas, a[i + 2], a[i + 3], a[i + 4], a[i + 5]),
    draws,
  ),
  byHand(
    'drawPart',
    'surface sx sy sw sh x y width height',
    (c, a, i, { surfaces }) =>
      c.drawImage(
        surfaces.get(a[i + 1]).context.canvas,
        a[i + 2],
        a[i + 3],
        a[i + 4],
        a[i + 5],
        a[i + 6],
        a[i + 7],
        a[i + 8],
        a[i + 9],
      ),
    draws,
  ),
  // A width that is no number stands for none.
  byHand(
    'fillText',
    'x y width',
    (c, a, i, frame) => c.fillText(frame.text(), a[i + 1], a[i + 2], ...widthOf(a[i + 3])),
    draws,
  ),
  byHand(
    'strokeText',
    'x y width',
    (c, a, i, frame, surface) => {
      // Kept, because it is needed three times and a second call would take the text of a later
      // operation.
      const told = frame.text();
      // An estimate, not a measurement: 5 letters at 20px count as a length of 1000 with 100
      // lines.
      addDashes(surface, frame, told.length * OUTLINE * sizeOfFont(c), told.length * LINES);
      c.strokeText(told, a[i + 1], a[i + 2], ...widthOf(a[i + 3]));
    },
    draws,
  ),
];

/**
 * For outlines that never enter the surface's path, so `checkStroke` cannot see them. Call it
 * before drawing, as it throws when there are too many dashes.
 */
function addDashes({ dashed, context }: Surface, frame: Frame, length: number, points: number): void {
  if (dashed) frame.work += workOfDashes(dashesOn(length, points, context.getLineDash()));
}

/** How long the outline of a letter is, in heights of its font, and how many lines it has, in rich scripts too. */
const OUTLINE = 10;
const LINES = 20;
/**
 * The canvas gives its font back with the size in px: 'italic 20px serif' gives 20.
 */
const sizeOfFont = ({ font }: Context2d) => Number(/([\d.]+)px/.exec(font)?.[1]);

/**
 * Spread into the call, so that NaN leaves the argument out. The canvas draws no text at all when
 * it is handed NaN as the width.
 */
const widthOf = (value: number): [] | [number] => (Number.isNaN(value) ? [] : [value]);

/** Slots are counted from 0: a far one would make a list with a huge hole. */
function slot(value: number, paints: Frame['paints']): number {
  // With 2 paints, slots 0 and 1 replace one, 2 adds one and 3 throws. Put as a negation, the
  // check also stops NaN.
  if (!(value >= 0 && value <= paints.length)) throw new RangeError('bad slot');
  return value;
}

/** What a context keeps and can be asked for. */
export const properties = operations.filter(({ as }) => as && as !== 'method').map(({ name }) => name);
