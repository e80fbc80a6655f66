import { type DeviceInfo, isHostEnvironment } from '@/apis/hid';
import { deviceConfigManager, isDonglePid } from '@/data/deviceConfig';
import { useActiveDeviceStore } from './activeDevice';

/** Whether two records name the same HID interface. */
export function samePhysicalDevice(a: DeviceInfo, b: DeviceInfo): boolean {
  if (a.vendorId !== b.vendorId || a.productId !== b.productId) return false;
  if (a.path && b.path) return a.path === b.path;
  if (isHostEnvironment() && (a.path || b.path)) return false;
  return (a.usagePage ?? 0) === (b.usagePage ?? 0) && (a.usage ?? 0) === (b.usage ?? 0);
}

/** The same keyboard's place in a new list, or else the place nearest to the old one. */
export function findBestDeviceIndex(devices: readonly DeviceInfo[], anchor: DeviceInfo | null, prevIdx: number) {
  const places = devices.flatMap((device, at) => (anchor && samePhysicalDevice(device, anchor) ? [at] : []));
  if (places.length === 0) return Math.max(0, Math.min(prevIdx, devices.length - 1));
  return places.reduce((best, at) => (Math.abs(at - prevIdx) < Math.abs(best - prevIdx) ? at : best));
}

/**
 * Keeps the selection on the same keyboard when the list of devices changes. It begins with the first on a cable: the
 * keyboard of a receiver may be that one, and off the air.
 */
export function syncActiveDeviceWithDeviceList(devices: readonly DeviceInfo[]) {
  const store = useActiveDeviceStore.getState();
  if (devices.length === 0) return store.reset();
  const first = Math.max(0, devices.findIndex(({ productId }) => !isDonglePid(productId)));
  const previous = Number(store.activeDeviceIndex ?? first);
  const next = findBestDeviceIndex(devices, store.activeDeviceInfo, Number.isFinite(previous) ? previous : 0);
  const activeDeviceInfo = devices[next];
  const activeDeviceIndex = String(next);
  const stays = store.activeDeviceInfo !== null && samePhysicalDevice(activeDeviceInfo, store.activeDeviceInfo);
  if (stays && store.activeDeviceIndex === activeDeviceIndex && store.activeDeviceInfo === activeDeviceInfo) return;
  const connectedDeviceId = stays ? store.connectedDeviceId : null;
  useActiveDeviceStore.setState({ activeDeviceIndex, activeDeviceInfo, connectedDeviceId });
}

/**
 * The product id for catalogue lookups. The keyboard's own word comes first, since it also names the keyboard
 * behind a receiver.
 */
export function resolveConfigProductId(fromInfo: number, fromHID: number | undefined, fromActive: number): number {
  const others = [fromHID, fromActive].filter((id): id is number => !!id && !isDonglePid(id));
  const candidates = fromInfo > 0 ? [fromInfo, ...others] : others;
  return candidates.find((id) => deviceConfigManager.getConfig(id)) ?? candidates[0] ?? 0;
}

/** The product id under which a keyboard's own things are kept; 0 while a receiver hides it. */
export const ownProductId = (reported: number, listed = 0): number => reported || (isDonglePid(listed) ? 0 : listed);
