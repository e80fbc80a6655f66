/*
 * Keeps two answers of the active keyboard for the pages, both fetched through `readActive`, so
 * one that arrives after a change of keyboard never reaches this store.
 */
import { create } from 'zustand';
import { combine } from 'zustand/middleware';
import { getSNCode } from '@/apis/areas';
import { readActive } from './reading';

const SERIAL_LENGTH = 6;
/**
 * Two digits for each byte: [1, 171] becomes '01ab'.
 */
const toText = (serial: readonly number[]) => serial.map((byte) => byte.toString(16).padStart(2, '0')).join('');

/** Which profile of its own the keyboard uses, and its serial number. */
export const useOnBoardStore = create(combine({ onboardIndex: 0, snCode: '' }, (set) => ({
  getOnboardIndex: () =>
    readActive((_, keyboard) => keyboard.onboard.readProfile(), (onboardIndex) => set({ onboardIndex })),
  getSNCode: async () => {
    await readActive(getSNCode, (block) => set({ snCode: toText(block.slice(0, SERIAL_LENGTH)) }));
  },
})));
