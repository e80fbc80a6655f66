/** False in a browser page, which has no window of its own to hide or close. */
export const hasWindowBridge = Object.keys(window.windowBridge ?? {}).length > 0;
