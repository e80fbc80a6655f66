import fs from 'node:fs';
import os from 'node:os';
import path from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { launchPath, launchUrl } from './launch';

const { shell } = vi.hoisted(() => ({ shell: { openExternal: vi.fn(), openPath: vi.fn() } }));
vi.mock('electron', () => ({ shell }));

beforeEach(() => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  shell.openExternal.mockReset().mockResolvedValue(undefined);
  shell.openPath.mockReset().mockResolvedValue('');
});
afterEach(() => {
  vi.unstubAllEnvs();
  vi.restoreAllMocks();
});

test.each([
  ['example.org/a', 'https://example.org/a'],
  ['HTTP://EXAMPLE.ORG', 'HTTP://EXAMPLE.ORG'],
  ['file:///etc/passwd', 'https://file:///etc/passwd'],
  ['192.168.1.10:8080/a', 'https://192.168.1.10:8080/a'],
])('%s is opened as a web address', async (given, opened) => {
  expect(await launchUrl(given)).toEqual({ success: true });
  expect(shell.openExternal).toHaveBeenCalledWith(opened);
});

test.each([undefined, '', 7])('%j is neither an address nor a path', async (given) => {
  expect(await launchUrl(given)).toEqual({ success: false, error: 'invalid url' });
  expect(await launchPath(given)).toEqual({ success: false, error: 'invalid path' });
});

test('a refusal of the system reaches the caller', async () => {
  shell.openExternal.mockRejectedValue(new Error('no browser'));
  shell.openPath.mockResolvedValue('no such file');
  expect(await launchUrl('example.org')).toEqual({ success: false, error: 'no browser' });
  expect(await launchPath('/nowhere/at all')).toEqual({ success: false, error: 'no such file' });
  expect(console.error).toHaveBeenCalledTimes(2);
});

test.runIf(process.platform === 'linux')('a program is started by its path, whatever its name holds', async () => {
  const folder = fs.mkdtempSync(path.join(os.tmpdir(), 'launch-'));
  const program = path.join(folder, 'a b; touch injected');
  fs.writeFileSync(program, '#!/bin/sh\ntouch started\n', { mode: 0o755 });
  fs.writeFileSync(path.join(folder, 'notes.txt'), 'words', { mode: 0o755 });
  expect(await launchPath(program)).toEqual({ success: true });
  await expect.poll(() => fs.readdirSync(folder)).toContain('started');
  expect(fs.readdirSync(folder)).not.toContain('injected');
  await launchPath(path.join(folder, 'notes.txt'));
  expect(shell.openPath).toHaveBeenCalledWith(path.join(folder, 'notes.txt'));

  const entry = path.join(folder, 'an editor.desktop');
  fs.writeFileSync(entry, '[Desktop Entry]');
  fs.writeFileSync(path.join(folder, 'gio'), '#!/bin/sh\necho "$@" > "$0".asked\n', { mode: 0o755 });
  vi.stubEnv('PATH', `${folder}:${process.env.PATH}`);
  expect(await launchPath(entry)).toEqual({ success: true });
  const asked = () => fs.readFileSync(path.join(folder, 'gio.asked'), 'utf8');
  expect(asked()).toBe(`launch ${entry}\n`);
  fs.writeFileSync(path.join(folder, 'gio'), '#!/bin/sh\nexit 1\n');
  expect(await launchPath(entry)).toEqual({ success: false, error: `${entry} did not start` });
  fs.rmSync(folder, { recursive: true });
});
