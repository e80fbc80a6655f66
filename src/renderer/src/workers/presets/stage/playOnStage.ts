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

/** What the preview lends to a preset. */
export interface Stage {
  /** Where shapes are added. */
  tree: StageShape;
  make(kind: ShapeKind): StageShape;
  /** The preview answers by "update-capture", with the number. */
  call(number: number, service: CaptureName, method: CaptureMethod, argument: unknown): void;
  /** `isReady` says that the text is no key of a translation. */
  toast(kind: ToastKind, text: string, isReady: boolean): void;
}

const MOST_SHAPES = 5000;
const MOST_DEPTH = 6;

/** Numbers, texts and lists of them, colours and gradients; nothing that names an address. */
function isHarmless(value: unknown, depth = 0): boolean {
  if (value === null || ['number', 'boolean'].includes(typeof value)) return true;
  if (typeof value === 'string') return !/url|:\/\//i.test(value);
  if (typeof value !== 'object' || depth > MOST_DEPTH) return false;
  return Object.entries(value).every(([key, member]) =>
    !/^(url|__proto__)$/.test(key) && isHarmless(member, depth + 1)
  );
}

const isIn = <T extends string>(list: readonly T[], value: string): value is T =>
  (list as readonly string[]).includes(value);

/** Does on the stage what a preset did to its shapes. Each change is checked: the preset could have written it itself. */
export function playOnStage(stage: Stage) {
  const shapes = new Map<number, StageShape>([[0, stage.tree]]);

  const parents = new Map<number, number>();
  /** A group cannot lie in itself. */
  const isInside = (id: number | undefined, group: number): boolean =>
    id !== undefined && (id === group || isInside(parents.get(id), group));

  const change = ([what, ...told]: StageChange) => {
    const [id, second, third, fourth] = told as [number, never, never, never];
    const shape = shapes.get(id);
    switch (what) {
      case 'make':
        if (!shape && shapes.size < MOST_SHAPES && isIn(shapeKinds, second)) shapes.set(id, stage.make(second));
        return;
      case 'set':
        if (id && isIn(shapeProperties, second) && isHarmless(third)) shape?.set({ [second]: third });
        return;
      case 'add': {
        const child = second ? shapes.get(second) : undefined;
        if (!shape || !child || isInside(id, second)) return;
        parents.set(second, id);
        shape.add(child, third ?? undefined);
        return;
      }
      case 'remove':
      case 'drop':
        if (!id) return;
        shape?.remove();
        parents.delete(id);
        if (what === 'drop') shapes.delete(id);
        return;
      case 'call':
        if (isIn(['screen', 'camera'], second) && isIn(captureMethods, third)) stage.call(id, second, third, fourth);
        return;
      case 'toast':
        if (isIn(toastKinds, told[0] as string))
          stage.toast(told[0] as ToastKind, String(second).slice(0, 200), !!third);
    }
  };

  return {
    apply(changes: string): void {
      for (const each of JSON.parse(changes) as StageChange[]) change(each);
    },
    /** Takes everything of the preset off the stage. */
    clear(): void {
      for (const [id, shape] of shapes) if (id) shape.remove();
      shapes.clear();
    },
  };
}
