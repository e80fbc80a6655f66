interface Closable {
  close(): unknown;
}

/** What takes time to open, because a person is asked. Whoever stops it meanwhile finds nothing open in the end. */
export class Opening<Source extends Closable> {
  current: Source | null = null;
  private opening: Promise<void> | null = null;
  private isWanted = false;

  /** Leaves nothing open when it rejects. */
  start(open: () => Promise<Source>): Promise<void> {
    this.isWanted = true;
    return (this.opening ??= this.run(open).finally(() => {
      this.opening = null;
    }));
  }

  async stop(): Promise<void> {
    this.isWanted = false;
    const source = this.current;
    this.current = null;
    await source?.close();
  }

  private async run(open: () => Promise<Source>): Promise<void> {
    try {
      const source = await open();
      if (this.isWanted) this.current = source;
      else await source.close();
    } catch (error) {
      if (this.isWanted) throw error;
    }
  }
}
