import { create } from 'zustand';
import { combine } from 'zustand/middleware';
import { getCurrentOnboardIndex, getSNCode } from '@/apis/areas';
import { withActiveDeviceBatch } from '@/store/deviceBatch';

const SERIAL_LENGTH = 6;

/** Which profile of its own the keyboard uses, and its serial number. */
export const useOnBoardStore = create(combine({ onboardIndex: 0, snCode: '' }, (set) => ({
  getOnboardIndex: async () => {
    const { bytes } = await withActiveDeviceBatch(() => getCurrentOnboardIndex());
    set({ onboardIndex: bytes[0] });
    return bytes[0];
  },
  getSNCode: async () => {
    const block = await withActiveDeviceBatch(() => getSNCode());
    set({ snCode: block.slice(0, SERIAL_LENGTH).map((byte) => byte.toString(16).padStart(2, '0')).join('') });
  },
})));
