import { limits } from './limits';
import { operations, type Frame } from './operations';

/** Drawing waits until somebody reads it: so much of it may wait between two looks at the clock. */
const WORK = 100;
const BLUR = 10;
const POINTS = 50;

/** Draws what a preset wrote down. Nothing in the list is trusted: a preset can write into it itself. */
export function replay(numbers: Float64Array, frame: Frame, end: number): void {
  const used = numbers[0];
  if (!(used <= numbers.length)) throw new RangeError('bad length');
  let surface = frame.surfaces.get(0);
  let work = 0;
  for (let i = 1; i < used;) {
    const operation = operations[numbers[i]];
    if (!operation || i + operation.args.length >= used) throw new RangeError('bad operation');
    if (numbers[i] === 0) surface = frame.surfaces.get(numbers[i + 1]);
    if (operation.points && ++surface.points > limits.points) throw new RangeError('path too long');
    operation.run(surface.context, numbers, i, frame, surface);
    i += 1 + operation.args.length;
    if (!operation.draws) continue;
    work += 1 + surface.points / POINTS + (surface.blurred ? BLUR : 0);
    if (work < WORK) continue;
    work = 0;
    surface.context.getImageData(0, 0, 1, 1);
    if (performance.now() > end) throw new Error('drawing took too long');
  }
}
