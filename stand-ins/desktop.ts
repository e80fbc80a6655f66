/** What the host asked of the desktop, and a hand on it for whoever stands in for the person at the desk. */
export interface DesktopControl {
  state(): DesktopState;
  /** Throws with a clear text when there is nothing to click or fire under that name. */
  act(request: DesktopRequest): void;
}

interface DesktopState {
  window: unknown;
  tray: unknown;
  dialogs: unknown[];
  opened: string[];
}

export interface DesktopRequest {
  /** A tray item, by its text. */
  click?: string;
  /** The answer that the next dialog gets. */
  answer?: unknown;
  /** "resume", "second-instance" or "activate". */
  fire?: string;
  /** What the screen shows from now on: stripes of these colours. */
  screen?: string[];
}
