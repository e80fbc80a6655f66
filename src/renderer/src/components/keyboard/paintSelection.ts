/** A selection that is being painted over: what the pointer has passed takes the opposite state of the first key. */
export interface Stroke<Id> {
  adds: boolean;
  before: readonly Id[];
  path: readonly Id[];
}

export const startStroke = <Id>(selected: readonly Id[], id: Id): Stroke<Id> => ({
  adds: !selected.includes(id),
  before: selected,
  path: [id],
});

/** Going back over the path gives the keys after it their former state. */
export function extendStroke<Id>(stroke: Stroke<Id>, id: Id): Stroke<Id> {
  const at = stroke.path.indexOf(id);
  return { ...stroke, path: at < 0 ? [...stroke.path, id] : stroke.path.slice(0, at + 1) };
}

const inOrder = (one: unknown, other: unknown) =>
  typeof one === 'number' && typeof other === 'number' ? one - other : 0;

/** The selection as painted so far; numbers ascend. */
export function paintedSelection<Id>({ adds, before, path }: Stroke<Id>): Id[] {
  const painted = new Set(before);
  for (const id of path) {
    if (adds) painted.add(id);
    else painted.delete(id);
  }
  return [...painted].sort(inOrder);
}
