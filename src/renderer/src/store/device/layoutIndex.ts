import { create } from 'zustand';
import { unchanged } from '@/lib/unchanged';

type KeyIndices = Readonly<Record<string, number>>;
const none: KeyIndices = {};

/** Where each drawn key stands in the keyboard's tables: byte offsets by the key's code triplet. */
export const useKeyboardLayoutIndexStore = create<{
  indices: KeyIndices;
  setIndices(next: KeyIndices): void;
  clearIndices(): void;
}>()((set) => ({
  indices: none,
  setIndices: (next) => set(({ indices }) => ({ indices: unchanged(indices, next) })),
  clearIndices: () => set({ indices: none }),
}));
