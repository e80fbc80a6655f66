/*
 * Plays several starts of the program on one temporary folder and checks when the token gets into
 * a file. `start` loads the module anew and returns its two handlers, caught by the mock of
 * `handle`, so only the file connects one start with the next. The mocked encryption reverses the
 * text, which shows whether the file holds the encrypted form.
 */
import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import os from 'node:os';
import path from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

const { handlers, safeStorage, place } = vi.hoisted(() => ({
  handlers: new Map<string, (token?: string) => unknown>(),
  safeStorage: {
    isEncryptionAvailable: vi.fn(),
    getSelectedStorageBackend: vi.fn(),
    encryptString: vi.fn(),
    decryptString: vi.fn(),
  },
  place: { folder: '' },
}));
vi.mock('electron', () => ({ app: { getPath: () => place.folder }, safeStorage }));
vi.mock('./channels', () => ({ handle: (channel: string, answer: () => unknown) => handlers.set(channel, answer) }));

const turned = (text: string) => [...text].reverse().join('');
const file = () => path.join(place.folder, 'access-token');

async function start() {
  // Drops the token that the module keeps in memory; otherwise reading after a second start would
  // prove nothing about the file.
  vi.resetModules();
  (await import('./accessToken')).setupAccessTokenHandlers();
  return {
    read: () => handlers.get('access-token:read')!(),
    write: (token: string) => handlers.get('access-token:write')!(token),
  };
}

beforeEach(() => {
  place.folder = mkdtempSync(path.join(os.tmpdir(), 'lumivane-token-'));
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  // Set before each test, because the rows below replace these answers with failing ones.
  safeStorage.isEncryptionAvailable.mockReturnValue(true);
  safeStorage.getSelectedStorageBackend.mockReturnValue('gnome_libsecret');
  safeStorage.encryptString.mockImplementation((text: string) => Buffer.from(turned(text)));
  safeStorage.decryptString.mockImplementation((bytes: Buffer) => turned(String(bytes)));
});
afterEach(() => rmSync(place.folder, { recursive: true, force: true }));

test('in a protected storage the token outlives the program, until it is removed', async () => {
  (await start()).write('secret');
  expect(String(readFileSync(file()))).toBe('terces');
  const next = await start();
  expect(next.read()).toBe('secret');
  // An empty token removes the file and writes no new one.
  next.write('');
  expect(existsSync(file())).toBe(false);
  expect((await start()).read()).toBe('');
});

test.each([
  ['there is none', () => safeStorage.isEncryptionAvailable.mockReturnValue(false)],
  ['it only looks like one', () => safeStorage.getSelectedStorageBackend.mockReturnValue('basic_text')],
  ['it fails', () =>
    safeStorage.encryptString.mockImplementation(() => {
      throw new Error('locked');
    })],
])('without a protected storage (%s) the token is in no file', async (_name, arrange) => {
  // The kind of storage matters on Linux only, so the row with `basic_text` needs this platform
  // wherever the test runs.
  vi.stubGlobal('process', { ...process, platform: 'linux' });
  arrange();
  // The old file has to go even if the new token cannot be stored: it is deleted before encryption
  // is tried.
  writeFileSync(file(), 'an older one');
  const host = await start();
  host.write('secret');
  // This answer comes from memory; after the next start it is gone.
  expect(host.read()).toBe('secret');
  expect(existsSync(file())).toBe(false);
  expect((await start()).read()).toBe('');
  vi.unstubAllGlobals();
});
