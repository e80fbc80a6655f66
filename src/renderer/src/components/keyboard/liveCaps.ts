/** What changes on a cap at frame rate. */
export interface LiveCap {
  /** How far the key is pressed, from 0 to 1. */
  depth?: number;
  /** The reading at the bottom left. */
  value?: string;
  /** What a tooltip says of the reading. */
  title?: string;
  /** The accessible name while the reading is shown. */
  name?: string;
}

type Draw = (live: LiveCap) => void;

const nothing: LiveCap = {};

/**
 * Carries readings from a stream to the caps of a board, past React: each cap writes its own few elements, at most
 * once a frame. Create one for each board and hand it to `Board`.
 */
export class LiveCaps {
  private readonly shown = new Map<string, LiveCap>();
  private readonly caps = new Map<string, Draw>();
  private readonly changed = new Set<string>();
  private frame = 0;

  set(id: string, live: LiveCap): void {
    this.shown.set(id, live);
    this.change(id);
  }

  clear(): void {
    for (const id of this.shown.keys()) this.change(id);
    this.shown.clear();
  }

  /** Draws what is known of a key at once and from now on. Gives the remover. */
  attach(id: string, draw: Draw): () => void {
    this.caps.set(id, draw);
    draw(this.shown.get(id) ?? nothing);
    return () => {
      if (this.caps.get(id) === draw) this.caps.delete(id);
      if (this.caps.size) return;
      cancelAnimationFrame(this.frame);
      this.frame = 0;
    };
  }

  private change(id: string): void {
    this.changed.add(id);
    if (this.caps.size) this.frame ||= requestAnimationFrame(() => this.draw());
  }

  private draw(): void {
    this.frame = 0;
    for (const id of this.changed) this.caps.get(id)?.(this.shown.get(id) ?? nothing);
    this.changed.clear();
  }
}
