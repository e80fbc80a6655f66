import { create } from 'zustand';
import { combine } from 'zustand/middleware';
import { readArea } from './reading';

const empty = { currentFunctionalAreaData: [] as number[], defaultFunctionalAreaData: [] as number[] };

const readOrLog = (area: keyof typeof empty, failure: string) => async () => {
  try {
    await readArea(area);
  } catch (error) {
    console.error(failure, error);
  }
};

/** Settings that lighting, performance, layout and travel share in one area. */
export const useFunctionalAreaStore = create(combine(empty, (set) => ({
  /** Shows a change before it is written. */
  setCurrentFunctionalAreaData: (currentFunctionalAreaData: number[]) => set({ currentFunctionalAreaData }),
  getCurrentFunctionalAreaData: readOrLog('currentFunctionalAreaData', '获取当前功能区信息失败:'),
  getDefaultFunctionalAreaData: readOrLog('defaultFunctionalAreaData', '获取默认功能区信息失败:'),
})));
