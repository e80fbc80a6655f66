/** Whether the page runs with its host; features that need the desktop are absent without it. */
export const IS_HOST = typeof window !== 'undefined' && !!window.hidBridge;
