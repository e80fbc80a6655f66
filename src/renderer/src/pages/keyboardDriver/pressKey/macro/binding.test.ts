/*
 * Runs `clearMacro` against a simulated keyboard and checks that one memory area has its first
 * bytes again, in the active profile and in its duplicate.
 */
import { expect, test, vi } from 'vitest';
import { open, plugIn } from '../../../../../../../tests/support/deviceLayer';
import { assignTriplet } from '@/store/keymap';
import { writeMacro } from '@/store/macros';
import { useProfileStore } from '@/store/profiles';
import { clearMacro } from './binding';

const WINDOWS = 0x17;
const KEY = 30;

test('a macro that is cleared leaves the keys of all profiles, also where another computer has freed them', async () => {
  for (const level of ['log', 'info', 'warn', 'error'] as const) vi.spyOn(console, level).mockImplementation(() => {});
  const keyboard = plugIn();
  await open(keyboard);
  const before = [...keyboard.memory.area(WINDOWS)!];
  const macro = [{ key: 'KeyA', option: 'down', time: 1 }, { key: 'KeyA', option: 'up', time: 1 }] as const;
  await writeMacro(0, [...macro]);
  // The second byte is the slot: this key now plays macro 0, which `clearMacro` looks for.
  await assignTriplet(KEY, [0x50, 0, 0], { text: 'toast.keyUpdated' });
  const { activeProfileId, duplicateProfile, switchTo } = useProfileStore.getState();
  const copy = await duplicateProfile(activeProfileId!);
  // Changes the keyboard without telling the stores. The duplicate was made while the key still
  // named the macro.
  keyboard.memory.area(WINDOWS)!.set(before);
  await open(keyboard);
  await clearMacro(0, [...macro]);
  for (const id of [activeProfileId!, copy!.id]) {
    await switchTo(id);
    expect([...keyboard.memory.area(WINDOWS)!]).toEqual(before);
  }
});
