/*
 * Checks the order and the refusals of the send queue with writes that hang on a gate: the first
 * send occupies the queue, later ones pile up behind it, and the test decides when they go on.
 */
import { expect, test } from 'vitest';
import type { Priority } from '@shared/channels';
import { SendQueue } from './SendQueue';

/** Every write lasts until `finishWrites` lets all of them end. */
class HeldQueue extends SendQueue {
  readonly written: number[] = [];
  private open!: () => void;
  private readonly gate = new Promise<void>((resolve) => {
    // The executor runs at once, so `open` is set before a test can call `finishWrites`.
    this.open = resolve;
  });
  finishWrites = () => this.open();

  protected async directSend(reportId: number) {
    this.written.push(reportId);
    await this.gate;
  }

  send(reportId: number, priority: Priority) {
    // Both outcomes become strings, so that refusals and successes can be compared in one list.
    return this.queueSend(reportId, [], priority).then(() => 'written', (error: Error) => error.message);
  }
}

test('high sends overtake waiting normal ones, never the one in progress', async () => {
  const queue = new HeldQueue();
  const sends = [
    queue.send(1, 'normal'),
    queue.send(2, 'high'),
    queue.send(3, 'normal'),
    queue.send(4, 'normal'),
    queue.send(5, 'high'),
    queue.send(6, 'normal'),
  ];
  // The first send left the queue at once to be written, so five of the six wait.
  expect(queue.getQueueStatus()).toEqual({ queueLength: 5, isProcessing: true });
  queue.finishWrites();
  await Promise.all(sends);
  expect(queue.written).toEqual([1, 2, 5, 3, 4, 6]);
  expect(queue.getQueueStatus()).toEqual({ queueLength: 0, isProcessing: false });
});

test('suppression refuses normal sends that wait or come, and sends none of them later', async () => {
  const queue = new HeldQueue();
  // Send 1 is being written already, so the suppression that follows hits only 2; 3 is high and
  // stays.
  const before = [queue.send(1, 'normal'), queue.send(2, 'normal'), queue.send(3, 'high')];
  queue.setSuppressNormal(true);
  const during = [queue.send(4, 'normal'), queue.send(5, 'high')];
  queue.finishWrites();
  const refused = 'normal 优先级已被抑制';
  expect(await Promise.all([...before, ...during])).toEqual(['written', refused, 'written', refused, 'written']);
  queue.setSuppressNormal(false);
  expect(await queue.send(6, 'normal')).toBe('written');
  expect(queue.written).toEqual([1, 3, 5, 6]);
});
