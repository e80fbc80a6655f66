import { createContext, type ReactNode, useContext, useEffect, useState } from 'react';
import { createStore, type StoreApi, useStore } from 'zustand';
import { type Layer, useKeyboardStore } from '@/store/device';

/** The key that the next click on a palette changes, by the place of its triplet. */
interface RemapTarget {
  selectedTargetIndex: number | null;
  /** The last click was on this key, which had an advanced function. */
  advancedIndex?: number;
  /** Selecting the selected key again ends the selection. */
  selectTarget(index: number): void;
  clearTarget(advancedIndex?: number): void;
  isTargetSelected(index: number): boolean;
}

function createTarget() {
  let layer = useKeyboardStore.getState().currentLayer;
  const target = createStore<RemapTarget>()((set, get) => ({
    selectedTargetIndex: null,
    selectTarget: (index) =>
      set({ selectedTargetIndex: get().isTargetSelected(index) ? null : index, advancedIndex: undefined }),
    clearTarget: (advancedIndex) => set({ selectedTargetIndex: null, advancedIndex }),
    isTargetSelected: (index) => get().selectedTargetIndex === index,
  }));
  /** A place means another key on another layer. */
  const follow = ({ currentLayer }: { currentLayer: Layer }) => {
    if (currentLayer !== layer) target.getState().clearTarget();
    layer = currentLayer;
  };
  return { target, follow };
}

const PressKeyRemapContext = createContext<StoreApi<RemapTarget> | null>(null);

export function PressKeyRemapProvider({ children }: { children: ReactNode }) {
  const [{ target, follow }] = useState(createTarget);
  useEffect(() => {
    follow(useKeyboardStore.getState());
    return useKeyboardStore.subscribe(follow);
  }, [follow]);
  return <PressKeyRemapContext value={target}>{children}</PressKeyRemapContext>;
}

/** For tiles that need the target only when they are clicked: its `getState()` redraws nothing. */
export function useRemapTarget(): StoreApi<RemapTarget> {
  const target = useContext(PressKeyRemapContext);
  if (!target) throw new Error('usePressKeyRemap must be used within PressKeyRemapProvider');
  return target;
}

export const usePressKeyRemap = () => useStore(useRemapTarget());
