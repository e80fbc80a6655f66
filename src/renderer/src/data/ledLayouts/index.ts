import { KeyboardLayout_12753_Bexford } from './12753_Bexford';
import { KeyboardLayout_12819_61 } from './12819_61';
import { KeyboardLayout_12932_61 } from './12932_61';
import type { LedMatrixLayout } from './ledMatrix';

export type { LedMatrixLayout } from './ledMatrix';

/** Where the lights sit, by USB product id. Keyboards without an entry are drawn as a plain grid. */
export const keyboardLayoutMap: Readonly<Record<number, LedMatrixLayout | undefined>> = {
  12753: KeyboardLayout_12753_Bexford,
  12797: KeyboardLayout_12753_Bexford,
  12819: KeyboardLayout_12819_61,
  12932: KeyboardLayout_12932_61,
};
