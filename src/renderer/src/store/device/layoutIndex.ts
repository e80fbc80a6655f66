import { create } from 'zustand';

export type KeyIndices = Readonly<Record<string, number>>;
const none: KeyIndices = {};

/** Where each drawn key stands in the keyboard's tables: byte offsets by the key's code triplet. */
export const useKeyboardLayoutIndexStore = create<{
  indices: KeyIndices;
  setIndices(next: KeyIndices): void;
  clearIndices(): void;
}>()((set) => ({
  indices: none,
  setIndices: (indices) => set({ indices }),
  clearIndices: () => set({ indices: none }),
}));
