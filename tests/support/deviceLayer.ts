import 'fake-indexeddb/auto';
import { vi } from 'vitest';
import { KeyboardRack, type PlugInOptions, type VirtualKeyboard } from '../../stand-ins/keyboard';
import { inProcessBridge } from './inProcessBridge';

const rack = new KeyboardRack();
const { hidBridge } = inProcessBridge(rack.facility);
const done = async () => ({ success: true });
const lightEngine = { pauseSync: vi.fn(done), resumeSync: vi.fn(done) };
vi.stubGlobal('window', { hidBridge, lightEngine });

/** The page's own code from here on up, on virtual keyboards, without a browser. */
const [session, edits, areas, active, driver, profiles] = await Promise.all([
  import('@/store/session'), import('@/store/edits'), import('@/apis/areas'), import('@/store/activeDevice'),
  import('@/store/device/refresh'), import('@/store/profiles'),
]);
const { useOnBoardStore } = await import('@/store/device');

areas.exchangeLimit.ms = 60;

export const plugIn = (options: Partial<PlugInOptions> = {}) =>
  rack.plugIn({ productId: 12924, timing: { answer: 0, patience: 40 }, ...options });

/** What a click on the keyboard's card does, with all that follows. */
export async function open(keyboard: VirtualKeyboard) {
  const path = keyboard.path('command');
  const devices = await session.readAuthorizedDevices();
  const index = devices.findIndex((device) => device.path === path);
  await session.withDeviceSessionLock(() =>
    session.performAuthorizedDeviceSwitch(String(index), devices[index], index));
  const id = active.useActiveDeviceStore.getState().connectedDeviceId!;
  await driver.runFullRefreshWithDriverSync(id, () => false);
  await useOnBoardStore.getState().getSNCode();
  const { _productId } = active.useDeviceInfoStore.getState().deviceInfoData;
  await profiles.useProfileStore.getState().init(_productId, useOnBoardStore.getState().snCode);
  return id;
}

export { edits, lightEngine, profiles, rack };
