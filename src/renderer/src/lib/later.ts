/** Acts some time after the last of several calls. Those that it overtakes, or that are cancelled, end without an act. */
export class Later {
  private timer: ReturnType<typeof setTimeout> | undefined;
  private overtaken = () => {};

  constructor(private readonly ms: number) {}

  run<T>(act: () => Promise<T>): Promise<T | undefined> {
    this.cancel();
    return new Promise((resolve, reject) => {
      this.overtaken = () => resolve(undefined);
      this.timer = setTimeout(() => {
        this.overtaken = () => {};
        act().then(resolve, reject);
      }, this.ms);
    });
  }

  cancel(): void {
    clearTimeout(this.timer);
    this.overtaken();
  }
}
