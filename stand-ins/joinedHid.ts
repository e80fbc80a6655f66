import type { HidDeviceEntry } from '../src/shared/channels';
import type { HidFacility } from '../src/main/hid/facility';

/** Two HID facilities as one. A machine without HID access still has its virtual keyboards. */
export function joinHid(real: HidFacility, virtual: HidFacility): HidFacility {
  const isVirtual = async (path: string) => (await virtual.list()).some((entry) => entry.path === path);
  return {
    async list(): Promise<HidDeviceEntry[]> {
      const lists = await Promise.all([real.list().catch(() => []), virtual.list()]);
      return lists.flat();
    },
    open: async (path) => ((await isVirtual(path)) ? virtual : real).open(path),
    onAttach: (listener) => both(real.onAttach(listener), virtual.onAttach(listener)),
    onDetach: (listener) => both(real.onDetach(listener), virtual.onDetach(listener)),
  };
}

const both = (...removers: (() => void)[]) => () => removers.forEach((remove) => remove());
