import { BrowserWindow, screen } from 'electron';
import { openPage, pagePreferences } from '../window/loadPage';
import { keepToPage } from '../window/navigation';

export interface OverlayOptions extends Partial<Electron.Rectangle> {
  alwaysOnTop?: boolean;
  /** Presses reach what lies below; the overlay's page still hears the mouse move. */
  clickThrough?: boolean;
}

/** One clear window that can be laid over a game. */
export class OverlayWindowManager {
  private overlay: BrowserWindow | null = null;

  createOverlay(
    { width, height, x = 0, y = 0, alwaysOnTop = true, clickThrough = true }: OverlayOptions = {},
  ): BrowserWindow {
    const living = this.getWindow();
    if (living) {
      console.warn('覆盖层窗口已存在');
      return living;
    }
    const workArea = screen.getPrimaryDisplay().workAreaSize;
    const overlay = new BrowserWindow({
      width: width || workArea.width,
      height: height || workArea.height,
      x,
      y,
      alwaysOnTop,
      transparent: true,
      frame: false,
      skipTaskbar: true,
      resizable: false,
      movable: false,
      minimizable: false,
      maximizable: false,
      closable: true,
      focusable: false,
      hasShadow: false,
      webPreferences: pagePreferences(),
    });
    this.overlay = overlay;
    overlay.once('closed', () => {
      if (this.overlay === overlay) this.overlay = null;
    });
    keepToPage(overlay.webContents);
    this.setClickThrough(clickThrough);
    openPage(overlay, '/overlay').catch((error) => {
      if (!overlay.isDestroyed()) console.error('The overlay could not load its page:', error);
    });
    console.log('覆盖层窗口已创建');
    return overlay;
  }

  show(): void {
    this.getWindow()?.show();
  }

  hide(): void {
    this.getWindow()?.hide();
  }

  close(): void {
    this.getWindow()?.close();
    this.overlay = null;
  }

  /** Lets the overlay follow the game's window. */
  setTargetWindowBounds({ x, y, width, height }: Electron.Rectangle): void {
    this.getWindow()?.setBounds({ x, y, width, height });
  }

  setClickThrough(enabled: boolean): void {
    if (enabled) this.getWindow()?.setIgnoreMouseEvents(true, { forward: true });
    else this.getWindow()?.setIgnoreMouseEvents(false);
  }

  sendData(channel: string, data: unknown): void {
    this.getWindow()?.webContents.send(channel, data);
  }

  getWindow(): BrowserWindow | null {
    return this.overlay && !this.overlay.isDestroyed() ? this.overlay : null;
  }

  isActive(): boolean {
    return this.getWindow() !== null;
  }

  dispose(): void {
    this.close();
  }
}
