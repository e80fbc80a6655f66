import type { DeviceInfo } from '@/apis/hid';
import { samePhysicalDevice } from '@/store/activeDevice';

interface Named {
  id: string;
  info: DeviceInfo;
}

/**
 * Names keyboards by their place in the list, and then keeps the name: others come and go, and places change. `isInUse`
 * says of a name that it cannot be given away yet, though its keyboard has left the list.
 */
export function uiDeviceIds(isInUse: (id: string) => boolean): (devices: readonly DeviceInfo[]) => string[] {
  let known: Named[] = [];
  return (devices) => {
    const left = [...known];
    const kept = devices.map((device) => {
      const at = left.findIndex(({ info }) => samePhysicalDevice(info, device));
      return at < 0 ? undefined : left.splice(at, 1)[0].id;
    });
    const taken = new Set([...kept, ...left.map(({ id }) => id).filter(isInUse)]);
    const ids = kept.map((id, place) => {
      if (id !== undefined) return id;
      let free = place;
      while (taken.has(String(free))) free++;
      taken.add(String(free));
      return String(free);
    });
    known = [...left.filter(({ id }) => isInUse(id)), ...devices.map((info, at) => ({ id: ids[at], info }))];
    return ids;
  };
}
