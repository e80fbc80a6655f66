import { createStore } from 'zustand/vanilla';
import type { Material } from '@/apis/service';
import { contentOf, useMaterialStore } from '@/store/materials';

/** What is on the canvas: another canvas with each load and each emptying, another version with each change by hand. */
export interface DrawingName {
  canvas: number;
  version: number;
}

/** The material that a canvas is saved in, the version that it holds, and what is known here of that material. */
interface Kept {
  id: string;
  version: number;
  known?: Material;
}

const knownOf = (id: string) => useMaterialStore.getState().getMaterial(id);

/** What each material was last updated to from here. It may have arrived although no answer came. */
export const sent = new Map<string, string>();

/** Whether the material holds something else by now: another computer has saved it, say. */
const isNews = (now: Material | undefined, { known }: Kept): boolean =>
  now !== undefined && known !== undefined && now.updateTime !== known.updateTime
  && ![contentOf(known), sent.get(now.id)].includes(contentOf(now));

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
    const known = knownOf(id);
    const kept = new Map(this.store.getState().kept);
    // An undo may bring back what the material no longer holds.
    for (const [other, one] of kept)
      if (one.id === id) kept.set(other, isNews(known, one) ? { ...one, version: -1 } : { ...one, known });
    // What was sent before would be news from now on.
    if (isSaved) sent.delete(id);
    this.store.setState({ kept: kept.set(canvas, { id, version: isSaved ? version : -1, known }) });
  };

  /** To be asked for before a save, and told where that has gone: something else may be on the canvas by then. */
  saving = () => {
    const { canvas, version } = this.name;
    const before = this.store.getState().kept.get(canvas)?.id;
    return (id: string): void => {
      const kept = new Map(this.store.getState().kept);
      const known = knownOf(id);
      // What other canvases hold of the same material is older now.
      for (const [other, one] of kept) if (one.id === id) kept.set(other, { id, version: -1, known });
      // Saved as something else meanwhile, the canvas stays with that, unless this is a still newer work.
      const now = kept.get(canvas);
      if (now?.id === before || (now && id !== before && version >= now.version))
        kept.set(canvas, { id, version, known });
      this.store.setState({ kept });
    };
  };

  /** Whether that is so since a canvas was opened from this material, or saved in it. */
  isOvertaken = (now: Material, { canvas } = this.name): boolean => {
    const kept = this.store.getState().kept.get(canvas);
    return kept?.id === now.id && isNews(now, kept);
  };

  /** What is on the canvas may take the place of what the material is by now. */
  overtake = (): void => {
    const { canvas } = this.name;
    const { kept } = this.store.getState();
    const one = kept.get(canvas);
    if (one) this.store.setState({ kept: new Map(kept).set(canvas, { ...one, known: knownOf(one.id) }) });
  };

  /** The materials are another user's from now on. */
  forgetMaterials = () => this.store.setState({ kept: new Map() });

  /** A material that was deleted is none. */
  private kept(): Kept | undefined {
    const kept = this.store.getState().kept.get(this.name.canvas);
    return kept && !useMaterialStore.getState().isDeleted(kept.id) ? kept : undefined;
  }
}
