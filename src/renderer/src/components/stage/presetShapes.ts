import { type App, Ellipse, Group, Line, Path, Polygon, Rect, Star, type UI } from 'leafer-ui';
import { isDrawable } from './elements';

const kinds = { Rect, Ellipse, Polygon, Star, Line, Group, Path };

interface Branch {
  add(child: UI, index?: number): void;
}

/** A shape that somebody else's code handles: what cannot be done is left out. */
class HandledShape {
  constructor(readonly element: UI) {}

  add(child: unknown, index?: number): void {
    if (child instanceof HandledShape && this.element.isBranch)
      (this.element as unknown as Branch).add(child.element, index);
  }

  remove(): void {
    this.element.remove();
  }

  set(values: Record<string, unknown>): void {
    for (const [name, value] of Object.entries(values))
      if (isDrawable(name, value)) this.element.set({ [name]: value });
  }
}

/** What a preset finds of the stage: its tree, and the kinds of shapes. */
export const presetShapes = ({ tree }: App) => ({
  draw() {
    if (tree.renderer.changed) tree.renderer.render();
    // A browser draws only what somebody looks at.
    tree.canvas.context.getImageData(0, 0, 1, 1);
  },
  tree: new HandledShape(tree as unknown as UI),
  make: (kind: keyof typeof kinds) => new HandledShape(new kinds[kind]()),
});
