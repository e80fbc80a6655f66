import 'fake-indexeddb/auto';
import { vi } from 'vitest';
import { KeyboardRack, type PlugInOptions, type VirtualKeyboard } from '../../stand-ins/keyboard';
import { inProcessBridge } from './inProcessBridge';

const rack = new KeyboardRack();
const { hidBridge } = inProcessBridge(rack.facility);
const done = async () => ({ success: true });
const lightEngine = { pauseSync: vi.fn(done), resumeSync: vi.fn(done) };
vi.stubGlobal('window', { hidBridge, lightEngine });
// Messages leave the screen with its next picture.
vi.stubGlobal('requestAnimationFrame', (draw: () => void) => setTimeout(draw));
vi.stubGlobal('cancelAnimationFrame', clearTimeout);

/** The page's own code from here on up, on virtual keyboards, without a browser. */
const [session, edits, areas, active, profiles] = await Promise.all([
  import('@/store/session'),
  import('@/store/edits'),
  import('@/apis/areas'),
  import('@/store/activeDevice'),
  import('@/store/profiles'),
]);
areas.exchangeLimit.ms = 60;
session.followKeyboards();

export const plugIn = (options: Partial<PlugInOptions> = {}) =>
  rack.plugIn({ productId: 12924, timing: { answer: 0, patience: 40 }, ...options });

/** What a click on the keyboard's card does. */
export async function connect(keyboard: VirtualKeyboard) {
  const path = keyboard.path('command');
  const devices = await session.readAuthorizedDevices();
  const index = devices.findIndex((device) => device.path === path);
  await session.openKeyboard(index, devices[index]);
  return active.useActiveDeviceStore.getState().connectedDeviceId!;
}

/** The same, and what the device pages do then. */
export async function open(keyboard: VirtualKeyboard) {
  const id = await connect(keyboard);
  await session.readKeyboard();
  return id;
}

export { edits, lightEngine, profiles, rack };
