/*
 * Stores four hooks in public fields, one for each setter. A setter overwrites its field, so the
 * last handler given wins and null clears it; no method here calls one. Every `WebContents` makes
 * its own `Session`, so windows share no hooks.
 */
import { EventEmitter } from 'node:events';

type Handlers = 'setPermissionCheckHandler' | 'setPermissionRequestHandler' | 'setDevicePermissionHandler'
  | 'setDisplayMediaRequestHandler';
/**
 * Derived from the parameter of Electron's own setter, so field and setter accept the same values.
 */
type Handler<M extends Handlers> = Parameters<Electron.Session[M]>[0];

/** Chromium asks nobody here: the hooks are kept, so that tests can ask them. */
export class Session extends EventEmitter implements Pick<Electron.Session, Handlers> {
  permissionCheck: Handler<'setPermissionCheckHandler'> = null;
  permissionRequest: Handler<'setPermissionRequestHandler'> = null;
  devicePermission: Handler<'setDevicePermissionHandler'> = null;
  displayMediaRequest: Handler<'setDisplayMediaRequestHandler'> = null;

  setPermissionCheckHandler(handler: Handler<'setPermissionCheckHandler'>): void {
    this.permissionCheck = handler;
  }

  setPermissionRequestHandler(handler: Handler<'setPermissionRequestHandler'>): void {
    this.permissionRequest = handler;
  }

  setDevicePermissionHandler(handler: Handler<'setDevicePermissionHandler'>): void {
    this.devicePermission = handler;
  }

  setDisplayMediaRequestHandler(handler: Handler<'setDisplayMediaRequestHandler'>): void {
    this.displayMediaRequest = handler;
  }
}
