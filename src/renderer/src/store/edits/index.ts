import type { Area } from '@shared/keyboard';
import type { KeyboardConnection } from './connection';
import { activeConnection, collectLeftovers, forgetOtherLeftovers, newestConnection } from './connections';
import { OutdatedError } from './errors';
import { editTarget, queueLaterEdits } from './laterEdits';
import { EditQueue, type Job, type Listener } from './queue';

/*
 * The way of a change:
 *
 *   edit --> waiting --> read --> noted --> sent --> held --> job over --> in the active profile, and its note gone
 *                         ^         |         |       |          |          ^
 *                         +- knob --+---------+       |          +- killed -+
 *                                   |         |       +- undone, killed ----------+
 *                                   +---------+--------- failed, crossed, killed -+--> unwanted --> taken back
 *
 * - read: unless the area is known for certain. Only what the job changes is laid over it, anew when a knob is turned.
 * - failed: the caller hears so. What the job wrote before stays, unless `undo` or `writeTogether` takes it along.
 * - crossed: another of the keyboard's own profiles was chosen on it; what waits fails, too. A switch to another local
 *   profile crosses nothing: it is a job like any other, and earlier edits still go into the former profile.
 * - killed: the program was. By the notes its next run puts things in order (`repair`).
 * - taken back: when the turn ends, the keyboard is back, or it uses the changed profile again.
 */

export { onAreaBytes } from './areaCopy';
export { type Accepted, type Change, dropNotes, joined, without } from './change';
export type { KeyboardConnection } from './connection';
export { activeConnection, collectFromEndedConnections } from './connections';
export * from './errors';
export * from './laterEdits';
export { followFocus } from './openedKeyboard';
export { isWriting } from './queue';
export * from './tell';
export type { Turn } from './turn';

const queues = new WeakMap<KeyboardConnection, EditQueue>();
const listeners = new Set<Listener>();

/** Local profiles hear of every change that they may take up. Returns the remover. */
export function onChanged(listener: Listener): () => void {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

/** Listeners that are added while a change is told hear of the next one. */
const tellListeners: Listener = async (keyboard, accepted) => {
  await forgetOtherLeftovers(keyboard, Object.keys(accepted));
  for (const listener of [...listeners]) await listener(keyboard, accepted);
};

function queueOf(keyboard: KeyboardConnection): EditQueue {
  let queue = queues.get(keyboard);
  if (!queue) queues.set(keyboard, queue = new EditQueue(keyboard, tellListeners));
  return queue;
}

/**
 * The one way to change a keyboard. Check guards and read bytes inside the job, but settle at the click what the user meant.
 * `replaces` names a control and what it sets: a newer edit takes the place of the last waiting one if that has the same
 * name, so that a slider builds no backlog.
 */
export async function edit<T>(needs: readonly Area[], job: Job<T>, replaces?: string): Promise<T> {
  queueLaterEdits();
  const keyboard = activeConnection();
  const target = editTarget();
  if (target && target.keyboard !== keyboard) throw new OutdatedError('This was meant before the keyboard was opened');
  return queueOf(keyboard).add(needs, job, replaces, target?.generation);
}

/** Before the keyboard is closed, all that was asked for is made, unless that takes too long. New edits fail meanwhile. */
export async function finishEdits(id: string, disconnect = async () => {}): Promise<void> {
  queueLaterEdits();
  const keyboard = newestConnection(id);
  await (keyboard ? queueOf(keyboard).close(disconnect) : disconnect());
}

/** These areas may have changed by themselves, also during a write; without `areas` all, by a reset or another profile. */
export function forgetCopies(id: string, areas?: readonly Area[]) {
  const keyboard = newestConnection(id);
  if (areas) keyboard?.forget(areas);
  else keyboard?.beginGeneration();
}

/** Puts a keyboard in order that is back and has been read. `activeProfileId` names its local profile in use. */
export async function repair(keyboard: KeyboardConnection, serial: string, activeProfileId?: string): Promise<void> {
  for (const made of await collectLeftovers(keyboard, serial, activeProfileId)) await tellListeners(keyboard, made);
  // Any turn takes back what is unwanted.
  if (keyboard.unwanted.all.length > 0) await queueOf(keyboard).add([], async () => {});
}

/** Whether the keyboard in use would not tell this byte: screens show what it last told there, or a 0. */
export const isUnreadable = (area: Area, at: number) => newestConnection()?.area(area).isUnreadable(at) ?? false;
