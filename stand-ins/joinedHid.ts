/*
 * Merges two facilities behind one interface, asking the virtual one whether a path is its own.
 */
import type { HidFacility } from '../src/main/hid/facility';

/** Two HID facilities as one. A machine without HID access still has its virtual keyboards. */
export function joinHid(real: HidFacility, virtual: HidFacility): HidFacility {
  return {
    async list() {
      // A failure of the real list becomes a value here, so it can't reject the pair.
      const [mine, theirs] = await Promise.all([virtual.list(), real.list().catch((error: Error) => error)]);
      if (!(theirs instanceof Error)) return [...theirs, ...mine];
      if (mine.length === 0) throw theirs;
      return mine;
    },
    async open(path) {
      // Listed afresh on each call, because virtual keyboards may come and go between calls.
      const isVirtual = (await virtual.list()).some((entry) => entry.path === path);
      return (isVirtual ? virtual : real).open(path);
    },
    onAttach: (listener) => both(real.onAttach(listener), virtual.onAttach(listener)),
    onDetach: (listener) => both(real.onDetach(listener), virtual.onDetach(listener)),
  };
}

const both = (...removers: (() => void)[]) => () => removers.forEach((remove) => remove());
