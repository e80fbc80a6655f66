import { deviceManager } from '@/apis/hid';
import { useActiveDeviceStore } from '@/store/activeDevice';
import { isDeviceInBootloader } from '@/store/firmware';

/** Whether the connected keyboard waits in its bootloader. It does not describe itself there. */
export function useConnectedBootloader(): boolean {
  const id = useActiveDeviceStore((store) => store.connectedDeviceId);
  return isDeviceInBootloader(id ? deviceManager.getDevice(id) : undefined);
}
