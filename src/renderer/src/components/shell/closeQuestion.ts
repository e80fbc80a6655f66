import { create } from 'zustand';

/** Whether the user is asked if the program should end, and whether that was the answer. */
export const useCloseQuestion = create(() => ({ isOpen: false, isQuitting: false }));
