import { readFileSync, rmSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { app, safeStorage } from 'electron';
import { handle } from './channels';

/** Null until it was first asked for. */
let token: string | null = null;

export function setupAccessTokenHandlers(): void {
  handle('access-token:read', () => (token ??= readStored()));
  handle('access-token:write', (next) => {
    token = String(next);
    store(token);
  });
}

const file = () => path.join(app.getPath('userData'), 'access-token');

/** Some Linux desktops have no key ring: what Electron then calls encrypted is not. */
const isProtected = () =>
  safeStorage.isEncryptionAvailable()
  && (process.platform !== 'linux' || safeStorage.getSelectedStorageBackend() !== 'basic_text');

function readStored(): string {
  try {
    return isProtected() ? safeStorage.decryptString(readFileSync(file())) : '';
  } catch {
    return '';
  }
}

/** Where it cannot be stored, the token lasts until the program ends: the service then gives a new one. */
function store(text: string): void {
  try {
    rmSync(file(), { force: true });
    if (text && isProtected()) writeFileSync(file(), safeStorage.encryptString(text), { mode: 0o600 });
  } catch (error) {
    console.warn('The access token was not stored:', (error as Error).message);
  }
}
