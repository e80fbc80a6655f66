/*
 * Puts reports into a waiting line that a single loop empties through the write of a subclass. The
 * sender's promise settles with its own write, or is rejected when its report is dropped while it
 * waits or refused on arrival.
 */
import type { Priority } from '@shared/channels';
import { enqueue } from '@shared/promises';
import type { ReportData } from './IHIDDevice';

interface SendQueueItem {
  reportId: number;
  data: ReportData;
  priority: Priority;
  resolve(): void;
  reject(error: Error): void;
}

const suppressed = () => new Error('normal 优先级已被抑制');

export const toError = (reason: unknown) => (reason instanceof Error ? reason : new Error(String(reason)));

/** Writes one report at a time; waiting "high" ones overtake waiting "normal" ones. */
export abstract class SendQueue {
  private sendQueue: SendQueueItem[] = [];
  private isProcessingQueue = false;
  private _suppressNormal = false;

  protected abstract directSend(reportId: number, data: ReportData): Promise<void>;

  protected queueSend(reportId: number, data: ReportData, priority: Priority = 'high'): Promise<void> {
    if (this._suppressNormal && priority === 'normal') return Promise.reject(suppressed());
    return new Promise((resolve, reject) => {
      const item = { reportId, data, priority, resolve, reject };
      enqueue(this.sendQueue, item);
      void this.processQueue();
    });
  }

  protected async processQueue(): Promise<void> {
    // The loop that is running also takes what was queued meanwhile, so a second one would only
    // break the rule of one write at a time.
    if (this.isProcessingQueue) return;
    this.isProcessingQueue = true;
    // The field is read anew on each turn, because `dropWaiting` puts another array in its place.
    for (let item = this.sendQueue.shift(); item; item = this.sendQueue.shift()) {
      // A rejected write fails its own sender only, and the loop goes on with the next report.
      await this.directSend(item.reportId, item.data).then(item.resolve, (reason) => item.reject(toError(reason)));
    }
    this.isProcessingQueue = false;
  }

  protected clearQueue(): void {
    this.dropWaiting(() => true, () => new Error('设备已断开，发送队列已清空'));
  }

  /** A report that its sender gave up on is not written later. */
  protected withdraw(data: ReportData): void {
    // Compared by identity: equal bytes in another array are another report.
    this.dropWaiting((item) => item.data === data, () => new Error('发送数据超时'));
  }

  /** What is refused meanwhile is not sent later. */
  setSuppressNormal(suppress: boolean): void {
    this._suppressNormal = suppress;
    if (suppress) this.dropWaiting((item) => item.priority === 'normal', suppressed);
  }

  getQueueStatus() {
    return { queueLength: this.sendQueue.length, isProcessing: this.isProcessingQueue };
  }

  private dropWaiting(isDropped: (item: SendQueueItem) => boolean, reason: () => Error) {
    const dropped = this.sendQueue.filter(isDropped);
    // The report being written has left the array already, so dropping does not reach it.
    this.sendQueue = this.sendQueue.filter((item) => !isDropped(item));
    for (const item of dropped) item.reject(reason());
  }
}
