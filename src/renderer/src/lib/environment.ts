/** Whether the page runs with its host; features that need the desktop are absent without it. */
export const isHostEnvironment = () => typeof window !== 'undefined' && Boolean(window.hidBridge);
