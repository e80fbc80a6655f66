/*
 * Tests how builds are reused, repeated and tidied away, in a temporary folder and with a program
 * of one file. `source` serves as the fingerprint and as the text that the build writes, so
 * reading the program back tells which state was built.
 */
import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import os from 'node:os';
import path from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { currentBuild, useBuild } from './builds.mjs';

let out: string;
/**
 * Hexadecimal like a real fingerprint, since the tidying passes over folders with other names.
 */
let source: string;
let built: string[];

beforeEach(() => {
  out = mkdtempSync(path.join(os.tmpdir(), 'builds-'));
  source = 'a1';
  built = [];
});
afterEach(() => rmSync(out, { recursive: true }));

/** `meanwhile` happens after the build has read its sources. */
const start = async (meanwhile = () => {}) => {
  const folder = await currentBuild(out, () => source, async (unfinished) => {
    mkdirSync(unfinished, { recursive: true });
    writeFileSync(path.join(unfinished, 'program'), source);
    built.push(source);
    meanwhile();
  });
  return { folder, runs: readFileSync(path.join(folder, 'program'), 'utf8') };
};

test('a start runs what the sources are, and builds each state of them once', async () => {
  expect((await start()).runs).toBe('a1');
  source = 'b2';
  expect((await start()).runs).toBe('b2');
  source = 'a1';
  expect((await start()).runs).toBe('a1');
  expect(built).toEqual(['a1', 'b2']);
});

// The first try reads `a1` and ends with `b2`, so a second one builds `b2`. The doubtful first
// result must not have been kept as `build-a1`, which the return to `a1` shows.
test('what is saved during a build is in the program that starts', async () => {
  expect(
    (await start(() => {
      source = 'b2';
    })).runs,
  ).toBe('b2');
  source = 'a1';
  expect((await start()).runs).toBe('a1');
});

test('an older build stays as long as somebody runs from it', async () => {
  const old = (await start()).folder;
  useBuild(old);
  source = 'b2';
  const now = (await start()).folder;
  useBuild(now);
  expect(existsSync(old)).toBe(true);
  // Without this note no living process is listed for the old build, so the next call removes it.
  rmSync(path.join(old, 'users', String(process.pid)));
  useBuild(now);
  expect([existsSync(old), existsSync(now)]).toEqual([false, true]);
});
