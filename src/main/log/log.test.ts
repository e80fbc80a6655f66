import fs from 'node:fs';
import os from 'node:os';
import path from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { fileLine, messageText } from './format';
import { LogFile } from './LogFile';

let folder: string;
const read = (name: string) => fs.readFileSync(path.join(folder, name), 'utf8');

beforeEach(() => {
  folder = fs.mkdtempSync(path.join(os.tmpdir(), 'log-'));
});
afterEach(() => fs.rmSync(folder, { recursive: true }));

test('a line carries the local time, the level and the text', () => {
  expect(fileLine('warn', 'late', new Date(2026, 0, 2, 3, 4, 5, 6))).toBe('[2026-01-02 03:04:05.006] [warn] late\n');
});

test.each([
  [['token=abc123&x=1'], 'token=***&x=1'],
  [['sent', { Authorization: 'Bearer a.b-c', accept: '*/*' }], "sent { Authorization: 'Bearer ***', accept: '*/*' }"],
  [['{"accessToken":"abc","id":4}'], '{"accessToken":"***","id":4}'],
  [['Cookie: k=abc; other=def'], 'Cookie: ***'],
  [['Unexpected token < in JSON'], 'Unexpected token < in JSON'],
])('%j keeps no secret', (parts, text) => {
  expect(messageText(parts)).toBe(text);
});

test('a message of any length is shown in part', () => {
  const text = messageText(['a-'.repeat(1e6)]);
  expect(text.length).toBeLessThan(30_000);
  expect(text).toContain('2000000 characters');
});

test('a full file becomes the one predecessor, also after a restart', () => {
  const open = () => new LogFile(path.join(folder, 'main.log'), 100);
  open().write('info', 'first');
  const log = open();
  for (const text of ['second', 'third', 'fourth', 'fifth']) log.write('info', text);
  expect(fs.readdirSync(folder).sort()).toEqual(['main.log', 'main.old.log']);
  expect([read('main.old.log'), read('main.log')].map((text) => text.match(/\w+$/gm)))
    .toEqual([['third', 'fourth'], ['fifth']]);
});
