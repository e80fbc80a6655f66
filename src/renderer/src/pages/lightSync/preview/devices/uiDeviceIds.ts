import type { DeviceInfo } from '@/apis/hid';
import { samePhysicalDevice } from '@/store/activeDevice';

interface Named {
  id: string;
  info: DeviceInfo;
}

/**
 * Names keyboards by their place in the list, and then keeps the name: others come and go, and places change. Nobody else
 * gets it while its keyboard is away, unless `isAwaited` says that this one is to come back, and it does in another port.
 */
export function uiDeviceIds(isAwaited: (id: string) => boolean): (devices: readonly DeviceInfo[]) => string[] {
  let known: Named[] = [];
  return (devices) => {
    const left = [...known];
    const take = (isIt: (named: Named) => boolean) => {
      const at = left.findIndex(isIt);
      return at < 0 ? undefined : left.splice(at, 1)[0].id;
    };
    const same = devices.map((device) => take(({ info }) => samePhysicalDevice(info, device)));
    // In another port it has another path.
    const kept = same.map((id, at) =>
      id ?? take(({ id: other, info }) => isAwaited(other) && info.productId === devices[at].productId)
    );
    const taken = new Set([...kept, ...left.map(({ id }) => id)]);
    const ids = kept.map((id, place) => {
      if (id !== undefined) return id;
      let free = place;
      while (taken.has(String(free))) free++;
      taken.add(String(free));
      return String(free);
    });
    known = [...left, ...devices.map((info, at) => ({ id: ids[at], info }))];
    return ids;
  };
}
