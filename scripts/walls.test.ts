/*
 * Gives short pieces of forbidden code to the type checker and to ESLint as if they stood in a
 * real file of the repository, and expects exactly the listed refusals. A row of the table names a
 * side, a place and the code. `refusals` lets `programWith` build a program around that code,
 * collects its semantic errors and then lints the same text with rules that use this program.
 * Files parsed on the way are kept in one map for later rows, as parsing them again would take
 * most of the effort.
 */
import path from 'node:path';
import { ESLint } from 'eslint';
import ts from 'typescript';
import { expect, test } from 'vitest';
import { rulesOfTypes } from '../eslint.rules.js';

const root = path.resolve(import.meta.dirname, '..');
/**
 * The key is the name alone, so a file parsed for one side serves the other too. A file that was
 * not found is remembered as `undefined`, which is why `has` and not the value decides whether to
 * parse.
 */
const sources = new Map<string, ts.SourceFile | undefined>();

/** The program of one side, in which `code` stands in the place of a file. */
function programWith(side: string, file: string, code: string): ts.Program {
  const folder = path.join(root, side);
  const { config } = ts.readConfigFile(path.join(folder, 'tsconfig.json'), ts.sys.readFile) as { config: unknown };
  // With `include` emptied and one entry in `files`, the program holds just this file, what it
  // imports and the types that the options name, not the whole side.
  const { options } = ts.parseJsonConfigFileContent(
    { ...config as object, include: [], files: [file] },
    ts.sys,
    folder,
  );
  const host = ts.createCompilerHost(options, true);
  const { getSourceFile } = host;
  host.getSourceFile = (name, target) => {
    // This file stays out of the map: many rows use the same place with other code, and would get
    // the tree of an earlier row.
    if (name === file) return ts.createSourceFile(name, code, target, true);
    if (!sources.has(name)) sources.set(name, getSourceFile(name, target));
    return sources.get(name);
  };
  return ts.createProgram({ rootNames: [file], options, host });
}

/** What tsc and ESLint have against `code` in this place. */
async function refusals(side: string, place: string, code: string): Promise<string[]> {
  const file = path.join(root, place);
  const program = programWith(side, file, code);
  // Asks for the errors of this one file, so faults in what it imports do not count.
  const types = program.getSemanticDiagnostics(program.getSourceFile(file)).map(({ code: number }) => `TS${number}`);
  const eslint = new ESLint({ cwd: root, overrideConfig: rulesOfTypes(program) });
  const [{ messages }] = await eslint.lintText(code, { filePath: file });
  // A message without a rule, such as a syntax error, appears with its text and so makes the
  // comparison fail visibly.
  return [...types, ...messages.map(({ ruleId, message }) => ruleId ?? message)];
}

const page = 'src/renderer/src/pages/keyboardDriver/pressKey/keyAction.ts';
const shared = 'src/shared/channels.ts';

test.each([
  ['React in shared', 'src/main', shared, "export { useState } from 'react';", 'house/import-table'],
  ['Node.js in shared', 'src/renderer', shared, "export { readFile } from 'node:fs';", 'TS2591 house/import-table'],
  ["the page's document in shared", 'src/main', shared, 'export const { title } = document;', 'TS2584'],
  ['a process in a page', 'src/renderer', page, "export { exec } from 'child_process';", 'TS2591 house/import-table'],
  ['a buffer in a page', 'src/renderer', page, 'Buffer.from([]);', 'TS2591'],
  [
    'a packet sent by a page',
    'src/renderer',
    page,
    "import { deviceManager } from '@/apis/hid';\nvoid deviceManager.sendToDevice('1', []);",
    'no-restricted-syntax',
  ],
  [
    'a change that nobody waits for',
    'src/renderer',
    page,
    "import { edit } from '@/store/edits';\nedit([], async () => {});",
    '@typescript-eslint/no-floating-promises',
  ],
  [
    'a change whose failure nobody hears of',
    'src/renderer',
    page,
    "import { edit } from '@/store/edits';\nvoid edit([], async () => {});",
    'no-restricted-syntax',
  ],
  [
    'a change inside a change',
    'src/renderer',
    'src/renderer/src/store/keymap/restore.ts',
    "import { edit } from '@/store/edits';\nawait edit([], async () => { await edit([], async () => {}); });",
    'house/no-edit-in-job',
  ],
  [
    'a change inside a part of a change',
    'src/renderer',
    'src/renderer/src/store/keymap/restore.ts',
    "import { edit, type Turn } from '@/store/edits';\nexport const part = (kb: Turn) => edit([], () => kb.read('macroArea'));",
    'house/no-edit-in-job',
  ],
  ['another page', 'src/renderer', page, "export * from '@/pages/keyboardDriver/customKey';", 'house/import-table'],
])('refused: %s', async (_name, side, place, code, refusal) => {
  // 'TS2591 house/import-table' becomes two entries: type errors come first, then those of ESLint,
  // and one refusal too many fails as well.
  expect(await refusals(side, place, code)).toEqual(refusal.split(' '));
}, 60_000);
