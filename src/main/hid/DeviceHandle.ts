import type { HidDeviceEntry, Priority } from '@shared/channels';
import { type Deferred, deferred, enqueue } from '@shared/promises';
import type { HidHandle } from './facility';

export type ReportFilter = (report: Uint8Array) => boolean;

interface QueuedOperation {
  priority: Priority;
  run(): Promise<unknown>;
  result: Deferred<unknown>;
}

interface PendingResponse {
  filter: ReportFilter;
  resolve(report: Uint8Array): void;
  timer: NodeJS.Timeout;
}

/**
 * One open HID interface and its queue. One operation runs at a time and holds the queue until it has ended: by its
 * result, by its time limit, or because the device was closed or lost.
 */
export class DeviceHandle {
  refCount = 1;
  private readonly operationQueue: QueuedOperation[] = [];
  private running: QueuedOperation | null = null;
  private pendingResponse: PendingResponse | null = null;

  constructor(readonly device: HidHandle, readonly path: string, readonly info: HidDeviceEntry) {}

  /** The limit covers the time in the queue too: a write that its caller has given up on is never sent. */
  write(data: readonly number[], priority: Priority, limit: number): Promise<number> {
    const late = () => new Error(`write timeout after ${limit}ms`);
    const deadline = performance.now() + limit;
    const operation = this.enqueueOperation(priority, async () => {
      // Writes that expire together: the first one's end would let the next one through.
      if (performance.now() >= deadline) throw late();
      return this.device.write(data);
    });
    const timer = setTimeout(() => this.abandon(operation, late()), limit);
    return (operation.result.promise as Promise<number>).finally(() => clearTimeout(timer));
  }

  /** The time-out counts from the request's turn. The wait stands before the write, so no answer is too fast. */
  writeAndWaitResponse(
    data: readonly number[],
    filter: ReportFilter,
    timeout: number,
    priority: Priority,
  ): Promise<Uint8Array> {
    const run = () => new Promise<Uint8Array>((resolve, reject) => {
      const expire = () => reject(new Error(`writeAndWaitResponse timeout after ${timeout}ms`));
      this.pendingResponse = { filter, resolve, timer: setTimeout(expire, timeout) };
      this.device.write(data).catch(reject);
    });
    return this.enqueueOperation(priority, run).result.promise as Promise<Uint8Array>;
  }

  /** Hands an input report to the request that waits for it; false when none does. */
  consume(report: Uint8Array): boolean {
    const pending = this.pendingResponse;
    if (!pending?.filter(report)) return false;
    this.endWait();
    pending.resolve(report);
    return true;
  }

  rejectPendingOperations(error: Error): void {
    const waiting = this.operationQueue.splice(0);
    this.endWait();
    this.running?.result.reject(error);
    for (const { result } of waiting) result.reject(error);
  }

  private enqueueOperation(priority: Priority, run: QueuedOperation['run']): QueuedOperation {
    const operation = { priority, run, result: deferred<unknown>() };
    enqueue(this.operationQueue, operation);
    if (!this.running) void this.processOperationQueue();
    return operation;
  }

  private async processOperationQueue(): Promise<void> {
    for (let next = this.operationQueue.shift(); next; next = this.operationQueue.shift()) {
      this.running = next;
      next.run().then(next.result.resolve, next.result.reject);
      await next.result.promise.catch(() => {});
      this.endWait();
    }
    this.running = null;
  }

  private abandon(operation: QueuedOperation, error: Error): void {
    const at = this.operationQueue.indexOf(operation);
    if (at >= 0) this.operationQueue.splice(at, 1);
    operation.result.reject(error);
  }

  private endWait(): void {
    clearTimeout(this.pendingResponse?.timer);
    this.pendingResponse = null;
  }
}
