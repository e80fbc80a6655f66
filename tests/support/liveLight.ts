import { setTimeout as pause } from 'node:timers/promises';
import { expect } from 'vitest';
import type { TestKeyboard } from '../keyboard';

const framesOf = async (keyboard: TestKeyboard) => (await keyboard.light()).frames;

/** Waits until several more frames of live light have come. */
export async function plays(keyboard: TestKeyboard): Promise<void> {
  const frames = await framesOf(keyboard);
  await expect.poll(() => framesOf(keyboard)).toBeGreaterThan(frames + 5);
}

/** Waits until no frame comes any more. */
export const rests = (keyboard: TestKeyboard): Promise<void> =>
  expect.poll(async () => {
    const frames = await framesOf(keyboard);
    await pause(400);
    return await framesOf(keyboard) - frames;
  }).toBe(0);
