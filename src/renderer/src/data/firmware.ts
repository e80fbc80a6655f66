/**
 * The keyboards' bootloaders keep the sixteen rows of the CRC table in an order of their own, which only the maker
 * knows. This is the standard order: with it a real keyboard refuses every image, so no build offers any.
 */
export const FIRMWARE_CRC_ROWS: readonly number[] = [0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15];
