/*
 * Mirrors the newest tray into `record.tray`, from where its tooltip and items can be read and
 * clicked. `Menu.buildFromTemplate` wraps a template, and `setContextMenu` takes the items out
 * again, so it needs a menu built here. `Tray.current` and the record are set and cleared
 * together.
 */
import { EventEmitter } from 'node:events';
import { record } from './record';

export type TrayMenuItem = Pick<Electron.MenuItemConstructorOptions, 'label' | 'type' | 'click'>;

class StandInMenu {
  constructor(readonly items: TrayMenuItem[]) {}
}

/** No menu is drawn: the tray's items are read and clicked through the desktop record. */
export const Menu = {
  buildFromTemplate: (template: Electron.MenuItemConstructorOptions[]) =>
    new StandInMenu(template) as unknown as Electron.Menu,
  setApplicationMenu: (_menu: null) => {},
};

type Offered = 'setToolTip' | 'setContextMenu' | 'setImage' | 'destroy' | 'isDestroyed';

export class Tray extends EventEmitter implements Pick<Electron.Tray, Offered> {
  /** The one that a person would see. */
  static current: Tray | null = null;

  constructor(_image: string | Electron.NativeImage) {
    super();
    Tray.current = this;
    record.tray = { toolTip: '', items: [] };
  }

  setToolTip(toolTip: string): void {
    if (record.tray) record.tray.toolTip = toolTip;
  }

  setContextMenu(menu: Electron.Menu | null): void {
    // Null removes the menu and leaves an empty list.
    if (record.tray) record.tray.items = (menu as unknown as StandInMenu | null)?.items ?? [];
  }

  setImage(): void {}

  destroy(): void {
    // A tray that was replaced must not wipe the record of its successor.
    if (Tray.current !== this) return;
    Tray.current = null;
    record.tray = null;
  }

  isDestroyed(): boolean {
    // A tray also counts as destroyed once a newer one has taken its place.
    return Tray.current !== this;
  }
}
