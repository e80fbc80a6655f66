interface Options<Snapshot> {
  maxHistorySize?: number;
  captureSnapshot: () => Snapshot;
  onApplySnapshot: (snapshot: Snapshot) => void;
  /** Told after every change of what can be undone and redone. */
  onChange: (state: { canUndo: boolean; canRedo: boolean }) => void;
}

/** Whole states in a row. Each step changes places with the state that it replaces. */
export class UndoRedo<Snapshot> {
  /** Some steps drop a change. */
  private readonly entries: { snapshot: Snapshot; drops: boolean }[] = [];
  /** Entries before it can be undone, the others redone. */
  private position = 0;

  constructor(private readonly options: Options<Snapshot>) {}

  saveSnapshot(snapshot: Snapshot, drops = false, keepsRedo = drops): void {
    this.entries.splice(this.position, keepsRedo ? 0 : Infinity, { snapshot, drops });
    const tooMany = Math.max(0, this.position + 1 - (this.options.maxHistorySize ?? 20));
    this.entries.splice(0, tooMany);
    this.moveTo(this.position + 1 - tooMany);
  }

  /** Whether a change is back that was dropped. */
  undo = (): boolean => this.position > 0 && this.exchange(this.position - 1, this.position - 1);

  /** Whether a change is dropped again. */
  redo = (): boolean => this.position < this.entries.length && this.exchange(this.position, this.position + 1);

  clearHistory(): void {
    this.entries.length = 0;
    this.moveTo(0);
  }

  getHistoryInfo = () => ({ historySize: this.entries.length, currentIndex: this.position - 1, ...this.state() });

  private exchange(at: number, position: number): boolean {
    const { snapshot, drops } = this.entries[at];
    this.entries[at] = { snapshot: this.options.captureSnapshot(), drops };
    this.moveTo(position);
    this.options.onApplySnapshot(snapshot);
    return drops;
  }

  private moveTo(position: number): void {
    this.position = position;
    this.options.onChange(this.state());
  }

  private state = () => ({ canUndo: this.position > 0, canRedo: this.position < this.entries.length });
}
