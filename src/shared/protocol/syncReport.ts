/** What a keyboard announces when it changed something by itself. */
export enum DeviceSyncMessageType {
  FUNCTION_SYNC = 1,
  RESET_COMPLETE = 2,
  CUSTOM_LIGHT_MATRIX_SYNC = 3,
  MAGNETIC_KEY_TRAVEL_SYNC = 4,
  PROFILE_SWITCH_SYNC = 5,
  KEYBOARD_VOLTAGE_SYNC = 6,
}

export const SYNC_REPORT_ID = 7;
export const SYNC_TYPE_MARKER = 0x10;

/** Calibration streams travel under the same report id, without the marker. */
export const isSyncMessage = (report: DataView) =>
  report.byteLength >= 3 && report.getUint8(0) === SYNC_REPORT_ID && report.getUint8(2) === SYNC_TYPE_MARKER;
