import { LimitError } from '../presetError';
import type { PathOperation } from './dashes';
import { limits } from './limits';
import { operations, type Frame, type Operation } from './operations';
import { matrixOf, type Surface } from './surfaces';

/** Drawing waits until somebody reads it: so much of it may wait between two looks at the clock. */
const WORK = 100;
const BLUR = 10;

const workOf = ({ points, blurred, size, clips }: Surface) =>
  (1 + points / limits.pointsOfWork + (blurred ? BLUR : 0)) * size + clips.at(-1)!;

function lengthen(surface: Surface, { name, points = 0 }: Operation, numbers: Float64Array, i: number): void {
  surface.points += points;
  if (surface.points > limits.points) throw new LimitError('path too long');
  surface.path.add(name as PathOperation, numbers, i, matrixOf(surface), points > 1);
}

/** All of one shape: the browser finds their members sooner. */
const steps: Operation[] = operations.map(({ name, args, run, points, moves, draws }) => ({
  name,
  args,
  run,
  points,
  moves,
  draws,
}));

/** Draws what a preset wrote down. Nothing in the list is trusted: a preset can write into it itself. */
export function replay(numbers: Float64Array, frame: Frame, end: number): void {
  const used = numbers[0];
  if (!(used <= numbers.length)) throw new RangeError('bad length');
  let surface = frame.surfaces.get(0);
  let i = 1;
  try {
    while (i < used) {
      const operation = steps[numbers[i]];
      if (!operation || i + operation.args.length >= used) throw new RangeError('bad operation');
      if (numbers[i] === 0) surface = frame.surfaces.get(numbers[i + 1]);
      if (operation.points) lengthen(surface, operation, numbers, i);
      operation.run(surface.context, numbers, i, frame, surface);
      if (operation.moves) {
        surface.matrix = null;
        if (surface.points) surface.path.move(matrixOf(surface));
        frame.surfaces.countMatrix();
      }
      i += 1 + operation.args.length;
      if (!operation.draws) continue;
      surface.isUnread = true;
      frame.work += workOf(surface);
      if (frame.work < WORK) continue;
      frame.work = 0;
      frame.surfaces.read();
      if (performance.now() > end) throw new LimitError('drawing took too long');
    }
  } finally {
    // What a frame that is cut was to drop behind that goes all the same: nobody asks for it again.
    for (; i < used && steps[numbers[i]]; i += 1 + steps[numbers[i]].args.length)
      if (steps[numbers[i]].name === 'drop') frame.surfaces.drop(numbers[i + 1]);
  }
}
