/*
 * Selects a device from each new list and connects it unless a keyboard is connected already. The
 * selection is made at once, while the connecting waits its turn in the session chain, so the
 * state is looked at again there. A failure clears the connection and ends in one of the two
 * listeners.
 */
import type { DeviceInfo } from '@/apis/hid';
import { appToast } from '@/locales/appToast';
import { syncActiveDeviceWithDeviceList, useActiveDeviceStore } from '@/store/activeDevice';
import { withDeviceSessionLock } from './chain';
import { DongleKeyboardNotConnectedError, ensureDongleKeyboardConnected } from './receiver';
import { connectAuthorizedDeviceByIndex, ensureStillConnected, forgetLostSession } from './switching';

interface Listeners {
  /** The keyboard of a receiver does not answer. */
  onOffline(): void;
  onFailure(error: unknown, device: DeviceInfo): void;
}

/** Connects the selected keyboard, or the first, when none is. Called with every new list of devices. */
export function connectAutomatically(devices: readonly DeviceInfo[], listeners: Listeners): void {
  syncActiveDeviceWithDeviceList(devices);
  forgetLostSession();
  const { activeDeviceIndex, connectedDeviceId, selectDevice } = useActiveDeviceStore.getState();
  if (devices.length === 0 || connectedDeviceId) return;
  // No selection counts as 0, and an index past the end falls back to 0: with two devices, "5"
  // selects the first.
  const selected = Number(activeDeviceIndex ?? 0);
  const index = selected < devices.length ? selected : 0;
  selectDevice(String(index), devices[index]);
  void withDeviceSessionLock(() => connect(devices[index], index, listeners));
}

async function connect(info: DeviceInfo, index: number, { onOffline, onFailure }: Listeners) {
  const store = useActiveDeviceStore;
  // An earlier step of the chain may have connected a keyboard since connectAutomatically looked.
  if (store.getState().connectedDeviceId) return;
  try {
    const id = await connectAuthorizedDeviceByIndex(info, index);
    await ensureDongleKeyboardConnected(info.productId, id);
    // Checked after the wait for the receiver, during which the keyboard may have gone.
    ensureStillConnected(id);
    if (!store.getState().connectedDeviceId) store.getState().setConnectedDeviceId(id);
  } catch (error) {
    store.getState().setConnectedDeviceId(null);
    if (!(error instanceof DongleKeyboardNotConnectedError)) {
      console.error('[AutoConnect] 自动连接设备失败:', error);
      return onFailure(error, info);
    }
    console.warn('[AutoConnect] Dongle 键盘未连接，跳过自动连接');
    appToast.error('device.dongleKeyboardOffline');
    onOffline();
  }
}
