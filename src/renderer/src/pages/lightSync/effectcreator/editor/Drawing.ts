import { createStore } from 'zustand/vanilla';
import { useMaterialStore } from '@/store/materials';

/** What is on the canvas: another canvas with each load and each emptying, another version with each change by hand. */
export interface DrawingName {
  canvas: number;
  version: number;
}

/** The material that a canvas is saved in, and the version that it holds. */
interface Kept {
  id: string;
  version: number;
}

/** Names what is on the canvas. The name alone tells whether that is saved, and where. */
export class Drawing {
  readonly store = createStore<{ name: DrawingName; kept: ReadonlyMap<number, Kept> }>(() => ({
    name: { canvas: 0, version: 0 },
    kept: new Map(),
  }));
  private names = 0;

  get name(): DrawingName {
    return this.store.getState().name;
  }

  /** Undo and redo bring back the name with the drawing. */
  rename = (name: DrawingName) => this.store.setState({ name });
  change = () => this.rename({ ...this.name, version: ++this.names });
  begin = () => this.rename({ canvas: ++this.names, version: this.names });

  materialId = (): string | null => this.kept()?.id ?? null;
  isSaved = () => this.kept()?.version === this.name.version;

  /** Begins with a material, which the service may not have as it is shown. */
  open = (id: string, isSaved: boolean): void => {
    this.begin();
    const { canvas, version } = this.name;
    const kept = new Map(this.store.getState().kept);
    this.store.setState({ kept: kept.set(canvas, { id, version: isSaved ? version : -1 }) });
  };

  /** To be asked for before a save, and told where that has gone: something else may be on the canvas by then. */
  saving = () => {
    const { canvas, version } = this.name;
    const before = this.store.getState().kept.get(canvas)?.id;
    return (id: string): void => {
      const kept = new Map(this.store.getState().kept);
      // What other canvases hold of the same material is older now.
      for (const [other, one] of kept) if (one.id === id) kept.set(other, { ...one, version: -1 });
      // Saved as something else meanwhile, the canvas stays with that.
      if (kept.get(canvas)?.id === before) kept.set(canvas, { id, version });
      this.store.setState({ kept });
    };
  };

  /** The materials are another user's from now on. */
  forgetMaterials = () => this.store.setState({ kept: new Map() });

  /** A material that was deleted is none. */
  private kept(): Kept | undefined {
    const kept = this.store.getState().kept.get(this.name.canvas);
    return kept && !useMaterialStore.getState().isDeleted(kept.id) ? kept : undefined;
  }
}
