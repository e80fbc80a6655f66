import type { IHIDDevice } from '@/apis/hid';
import { withHighPriorityBatch } from '@/store/activeDevice';
import { activeConnection, type KeyboardConnection } from '@/store/edits';
import type { Area } from '@shared/keyboard';

/** Reads an area of the active keyboard; its store takes the bytes as they come. */
export async function readArea(area: Area): Promise<number[]> {
  const keyboard = activeConnection();
  return withHighPriorityBatch(keyboard.id, () => keyboard.area(area).read());
}

/** Reads what is no area. An answer that comes after a change of keyboard is not shown. */
export async function readActive<T>(
  read: (device: IHIDDevice, keyboard: KeyboardConnection) => Promise<T>,
  show: (found: T) => void,
): Promise<T> {
  const keyboard = activeConnection();
  return withHighPriorityBatch(keyboard.id, async () => {
    const found = await read(keyboard.device, keyboard);
    if (keyboard.isInUse()) show(found);
    return found;
  });
}
