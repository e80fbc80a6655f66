import { spawnSync } from 'node:child_process';
import { cpSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, statSync, symlinkSync, writeFileSync } from 'node:fs';
import os from 'node:os';
import path from 'node:path';
import exceljs from 'exceljs';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { resilient } from './ResilientYoudaoTranslator';

const root = path.resolve(import.meta.dirname, '../..');
const texts = 'src/renderer/src/locales/resources';
let copy: string;

/** The import overwrites the Spanish texts, so the tools run on a copy. */
beforeAll(() => {
  copy = mkdtempSync(path.join(os.tmpdir(), 'lumivane-texts-'));
  for (const folder of ['scripts', texts]) cpSync(path.join(root, folder), path.join(copy, folder), { recursive: true });
  symlinkSync(path.join(root, 'node_modules'), path.join(copy, 'node_modules'), 'dir');
});
afterAll(() => rmSync(copy, { recursive: true, force: true }));

function run(tool: string, ...args: string[]) {
  const { status, stdout, stderr } = spawnSync(process.execPath, [path.join(copy, 'scripts', tool), ...args], { encoding: 'utf8' });
  return { status, stdout, stderr };
}

test('the table for translators has a line for each text, and an open one stays whole', () => {
  const table = path.join(copy, 'docs/i18n-translations.csv');
  expect(run('export-i18n-table.mjs')).toEqual({ status: 0, stdout: `Exported 1199 rows → ${table}\n`, stderr: '' });
  const written = readFileSync(table, 'utf8');
  const lines = written.split('\n');
  expect(lines).toHaveLength(1200);
  expect(lines[0]).toBe('\uFEFFzh-CN,en-US');
  for (const line of ['、,", "', '"8K,4K,2K,1K","8K,4K,2K,1K"']) expect(lines.filter((other) => other === line)).toHaveLength(1);
  expect(lines.filter((line) => line.includes('""'))).not.toEqual([]);

  rmSync(table);
  mkdirSync(path.join(table, 'open'), { recursive: true });
  expect(run('export-i18n-table.mjs').stderr).toBe(`Could not replace ${table} (file may be open). Wrote ${table}.tmp instead.\n`);
  expect(readFileSync(`${table}.tmp`, 'utf8')).toBe(written);
});

test('a filled-in table becomes the Spanish texts; what it lacks stays in English', async () => {
  const workbook = new exceljs.Workbook();
  workbook.addWorksheet('Notes').addRow(['返回', 'Back', 'wrong sheet']);
  workbook.addWorksheet('Texts').addRows([
    ['zh-CN', 'en-US', 'es-ES'],
    [' 返回 ', 'Back', ' Ir\natrás '],
    ['', 'Save', "L'\\"],
    ['8K,4K,2K,1K', '8K,4K,2K,1K', '8 K, 4 K,2 K,1 K'],
    ['2 分钟,5 分钟,10 分钟,30 分钟', '2 min,5 min,10 min,30 min', 'dos,cinco,diez'],
    ['取消', 'Cancel', 7],
    ['、', ', ', ', '],
  ]);
  workbook.views = [{ x: 0, y: 0, width: 1, height: 1, firstSheet: 0, activeTab: 1, visibility: 'visible' }];
  const file = path.join(copy, 'filled.xlsx');
  await workbook.xlsx.writeFile(file);
  const before = readdirSync(path.join(copy, texts, 'es-ES'));

  const { status, stdout, stderr } = run('import-i18n-from-xlsx.mjs', file);
  expect({ status, stderr }).toEqual({ status: 0, stderr: expect.stringMatching(/^keyboardDriver\.\S+\.presets stays untranslated.*\n$/) });
  expect(stdout).toMatch(/^Imported 1199 keys -> .*es-ES\nMatched by zh-CN: \d+, fallback en-US: \d+, missing: \d+\n$/);

  expect(readdirSync(path.join(copy, texts, 'es-ES'))).toEqual(before);
  const { esESResources: { common, keyboardDriver } } =
    await import(/* @vite-ignore */ path.join(copy, texts, 'es-ES/index.ts')) as typeof import('@/locales/resources/es-ES');
  expect(common).toMatchObject({ back: 'Ir atrás', save: "L'\\", cancel: 'Cancel', listSeparator: ',' });
  expect(keyboardDriver.performance.power.pollingOptions).toEqual(['8 K', '4 K', '2 K', '1 K']);
  expect(keyboardDriver.performance.dormancy.presets).toEqual(['2 min', '5 min', '10 min', '30 min']);
  expect(common.pagination.total).toBe('{{count}} items');
});

test('nothing is written without a table, or when the texts can\'t be read', () => {
  const spanish = path.join(copy, texts, 'es-ES');
  const state = () => readdirSync(spanish).map((file) => [file, statSync(path.join(spanish, file)).mtimeMs]);
  const before = state();
  expect(run('import-i18n-from-xlsx.mjs')).toMatchObject({ status: 1, stderr: expect.stringContaining('Usage: ') });
  writeFileSync(path.join(copy, texts, 'en-US/index.ts'), 'throw new Error("half an edit");');
  expect(run('import-i18n-from-xlsx.mjs', path.join(copy, 'filled.xlsx'))).toMatchObject({ status: 1, stderr: expect.stringContaining('half an edit') });
  expect(state()).toEqual(before);
});

test('where the online service answers nothing the source text stays, and that is told once', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const answers = ['Hola', ' ', null, undefined];
  const asked = vi.fn(async () => answers.shift());
  const Translator = resilient(class {
    translate(..._text: string[]) { return asked(); }
  });
  const translator = new Translator({ appId: 'id', appKey: 'key' });
  const results = [];
  for (let i = 0; i < 4; i++) results.push(await translator.translate('Hello', 'en', 'es'));
  expect(results).toEqual(['Hola', 'Hello', 'Hello', 'Hello']);
  expect(warn).toHaveBeenCalledTimes(1);
  asked.mockRejectedValue(new Error('401'));
  await expect(translator.translate('Hello', 'en', 'es')).rejects.toThrow('401');
  warn.mockRestore();
});
