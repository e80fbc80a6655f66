/** Acts some time after the last of several calls. Those that it overtakes, or that are cancelled, end without an act. */
export class Later {
  private timer: ReturnType<typeof setTimeout> | undefined;
  private begin = () => {};
  private overtaken = () => {};

  constructor(private readonly ms: number) {}

  run<T>(act: () => Promise<T>): Promise<T | undefined> {
    this.cancel();
    return new Promise((resolve, reject) => {
      this.begin = () => void act().then(resolve, reject);
      this.overtaken = () => resolve(undefined);
      this.timer = setTimeout(() => this.flush(), this.ms);
    });
  }

  /** Does at once what still waits. */
  flush(): void {
    const { begin } = this;
    this.end();
    begin();
  }

  cancel(): void {
    const { overtaken } = this;
    this.end();
    overtaken();
  }

  protected end() {
    clearTimeout(this.timer);
    this.begin = this.overtaken = () => {};
  }
}
