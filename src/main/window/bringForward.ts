import { liveWindow } from '../state';

/** Whatever hid the window: the tray, the task bar or another program. */
export function bringForward(): void {
  const window = liveWindow();
  if (!window) return;
  if (window.isMinimized()) window.restore();
  window.show();
  window.focus();
}
