import { parseJson } from '@/lib/json';
import { pause } from '@shared/promises';
import { limits } from '../sandbox/limits';
import { isHarmless } from './harmless';
import {
  captureMethods,
  shapeKinds,
  shapeProperties,
  toastKinds,
  type CaptureMethod,
  type CaptureName,
  type ShapeKind,
  type StageChange,
  type ToastKind,
} from './stageMembers';

/** A shape of the stage's kit. */
interface StageShape {
  add(child: StageShape, index?: number): void;
  remove(): void;
  set(values: Record<string, unknown>): void;
}

type Values = Record<string, string | number>;

/** What the preview lends to a preset. */
export interface Stage {
  /** Where shapes are added. */
  tree: StageShape;
  make(kind: ShapeKind): StageShape;
  /** Draws whatever has changed, and ends when it is drawn. */
  draw(): void;
  /** The preview answers by "update-capture", with the number. */
  call(number: number, service: CaptureName, method: CaptureMethod, argument: unknown): void;
  /** `isReady` says that the text is no key of a translation; the last one is a second line. */
  toast(kind: ToastKind, text: string, isReady: boolean, values: Values, description?: string | number): void;
  /** Something that a preset asked for is beyond a limit, and missing. */
  leaveOut(what: string): void;
}

const { shapes: MOST_SHAPES, levels: MOST_LEVELS, slice: SLICE, frame: FRAME, patience: PATIENCE } = limits.stage;

/** Work between two looks at the clock. A change is 1, but for these. */
const WORK = 500;
const works: Partial<Record<string, number>> = {
  ...{ shadow: 200, innerShadow: 200, blur: 200 },
  ...{ blendMode: 20, opacity: 20, points: 20, path: 20, fill: 5, stroke: 20 },
};

const brief = (told: unknown) => String(told).slice(0, 200);
const valuesOf = (told: unknown): Values =>
  Object.fromEntries(
    Object.entries(Object(told)).map(([name, value]) => [name, typeof value === 'number' ? value : brief(value)]),
  );

const isIn = <T extends string>(list: readonly T[], value: string): value is T =>
  (list as readonly string[]).includes(value);

/** Does on the stage what a preset did to its shapes. Each change is checked: the preset could have written it itself. */
export function playOnStage(stage: Stage) {
  const shapes = new Map<number, StageShape>([[0, stage.tree]]);

  const parents = new Map<number, number>();
  /** Of groups in a group, itself included. */
  const levels = new Map<number, number>();
  /** A group cannot lie in itself. */
  const isInside = (id: number | undefined, group: number): boolean =>
    id !== undefined && (id === group || isInside(parents.get(id), group));

  /** False when that would make too many levels. */
  const lift = (parent: number, child: number): boolean => {
    const raised: [number, number][] = [];
    let level = levels.get(child) ?? 0;
    for (let group: number | undefined = parent; group !== undefined; group = parents.get(group)) {
      raised.push([group, Math.max(levels.get(group) ?? 0, ++level)]);
      if (level > MOST_LEVELS) return false;
    }
    for (const [group, most] of raised) levels.set(group, most);
    return true;
  };

  const change = ([what, ...told]: StageChange) => {
    const [id, second, third, fourth] = told as [number, never, never, never];
    const shape = shapes.get(id);
    switch (what) {
      case 'make':
        if (shape || !isIn(shapeKinds, second)) return;
        if (shapes.size < MOST_SHAPES) shapes.set(id, stage.make(second));
        else stage.leaveOut('too many shapes');
        return;
      case 'set':
        if (!id || !shape || !isIn(shapeProperties, second)) return;
        if (isHarmless(second, third)) shape.set({ [second]: third });
        else stage.leaveOut(`${second as string} ${JSON.stringify(third).slice(0, 50)}`);
        return;
      case 'add': {
        const child = second ? shapes.get(second) : undefined;
        if (!shape || !child || isInside(id, second)) return;
        if (!lift(id, second)) return stage.leaveOut('too many groups in one another');
        parents.set(second, id);
        shape.add(child, third ?? undefined);
        return;
      }
      case 'remove':
      case 'drop':
        if (!id) return;
        shape?.remove();
        parents.delete(id);
        if (what !== 'drop') return;
        for (const known of [shapes, levels]) known.delete(id);
        return;
      case 'call':
        if (isIn(['screen', 'camera'], second) && isIn(captureMethods, third)) stage.call(id, second, third, fourth);
        return;
      case 'toast':
        if (isIn(toastKinds, told[0] as string))
          stage.toast(told[0] as ToastKind, brief(second), !!third, valuesOf(fourth), valuesOf(told[4]).description);
    }
  };

  let lateness = 0;
  let isOver = false;

  return {
    /**
     * Gives the page back to its user in between, so the next changes have to wait for the end. False when the preset
     * takes more of the page's time than can be borne.
     */
    async apply(changes: string): Promise<boolean> {
      let [start, busy, work] = [performance.now(), 0, 0];
      const look = () => {
        stage.draw();
        const took = performance.now() - start;
        work = 0;
        return took;
      };
      for (const each of parseJson(changes, []) as StageChange[]) {
        // Its last frame may still be under way.
        if (!isOver || each[0] === 'call' || each[0] === 'toast') change(each);
        work += (each[0] === 'set' && works[each[2]]) || 1;
        if (work < WORK || look() < SLICE) continue;
        busy += performance.now() - start;
        if (lateness + busy > FRAME + PATIENCE) return isOver;
        await pause(0);
        start = performance.now();
      }
      busy += look();
      lateness = Math.max(0, lateness + busy - FRAME);
      return isOver || lateness <= PATIENCE;
    },
    /** Takes everything of the preset off the stage. What it says of captures and messages then still counts. */
    clear(): void {
      isOver = true;
      for (const [id, shape] of shapes) if (id) shape.remove();
      shapes.clear();
    },
  };
}
