import { expect, test, vi } from 'vitest';
import { edits, open, plugIn } from '../../../../../tests/support/deviceLayer';
import { closeWindow } from './closeWindow';

const KEYS = 0x17;

// Starts a write, closes in the middle of it, and compares the keyboard's memory at the moment of
// closing with what was wanted.
test('a change that is being written is whole before the window closes', async () => {
  for (const level of ['log', 'info', 'warn'] as const) vi.spyOn(console, level).mockImplementation(() => {});
  const keyboard = plugIn();
  const memory = () => [...keyboard.memory.area(KEYS)!];
  await open(keyboard);
  // Changes every third byte: index 2 becomes 6, index 5 becomes 9.
  const wanted = memory().map((byte, at) => (at % 3 === 2 ? 4 + (at % 20) : byte));
  const writing = new Promise<void>((begin) => {
    void edits.edit(['currentKeyRect'], async (kb) => {
      const written = kb.setCurrentKeyRect(wanted);
      begin();
      await written;
    });
  });
  let atClose: number[] = [];
  const close = vi.fn(() => { atClose = memory(); });
  Object.assign(window, { windowBridge: { close } });

  await writing;
  // Proves that the write is still under way; otherwise the test would pass without any waiting.
  expect(memory()).not.toEqual(wanted);
  await closeWindow();
  expect(atClose).toEqual(wanted);
  expect(close).toHaveBeenCalledOnce();
});
