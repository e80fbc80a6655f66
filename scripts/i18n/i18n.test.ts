/*
 * Runs the export and import tools as processes of their own on a temporary copy of the scripts
 * and texts, and tests the fallback of the online translator directly. The tests on the copy
 * depend on their order: the import writes the workbook that the next test uses again, and that
 * test then breaks the English texts for good. The workbook is put together by hand, from a small
 * ZIP writer and raw XML, to contain the odd cells that spreadsheet programs produce.
 */
import { spawnSync } from 'node:child_process';
import {
  cpSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import os from 'node:os';
import path from 'node:path';
import { deflateRawSync } from 'node:zlib';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { enUSResources } from '@/locales/resources/en-US';
import { resilient } from './ResilientYoudaoTranslator';

const root = path.resolve(import.meta.dirname, '../..');
const texts = 'src/renderer/src/locales/resources';
let copy: string;

/**
 * A list counts as one text, because the table holds it in one cell, such as `8K,4K,2K,1K`.
 */
const countTexts = (tree: object): number =>
  Object.values(tree).reduce(
    (sum, node) => sum + (typeof node === 'string' || Array.isArray(node) ? 1 : countTexts(node)),
    0,
  );
const count = countTexts(enUSResources);

/** The import overwrites the Spanish texts, so the tools run on a copy. */
beforeAll(() => {
  copy = mkdtempSync(path.join(os.tmpdir(), 'lumivane-texts-'));
  for (const folder of ['scripts', texts])
    cpSync(path.join(root, folder), path.join(copy, folder), { recursive: true });
  // Linked and not copied, so the tools in the copy find their packages at once.
  symlinkSync(path.join(root, 'node_modules'), path.join(copy, 'node_modules'), 'dir');
});
afterAll(() => rmSync(copy, { recursive: true, force: true }));

function run(tool: string, ...args: string[]) {
  const { status, stdout, stderr } = spawnSync(process.execPath, [path.join(copy, 'scripts', tool), ...args], {
    encoding: 'utf8',
  });
  return { status, stdout, stderr };
}

/** Only the last part is compressed. */
function zip(parts: Record<string, string>) {
  const files: Buffer[] = [];
  const directory: Buffer[] = [];
  let at = 0;
  Object.entries(parts).forEach(([name, text], i, { length }) => {
    const packed = i === length - 1;
    const data = packed ? deflateRawSync(text) : Buffer.from(text);
    // These 26 bytes, from the needed version to the length of the extra field, are the same in a
    // file's own header and in its directory entry, so one buffer serves both. The checksum at
    // offset 10 stays zero, so a reader that verifies it would refuse this archive.
    const fields = Buffer.alloc(26);
    // Method 8 is deflate and 0 is stored, so one archive tries both ways of reading.
    fields.writeUInt16LE(packed ? 8 : 0, 4);
    fields.writeUInt32LE(data.length, 14);
    fields.writeUInt32LE(Buffer.byteLength(text), 18);
    // Counts characters where the format wants bytes, which agree as long as part names are ASCII.
    fields.writeUInt16LE(name.length, 22);
    // The rest of a directory entry, whose last four bytes say where the file's own header begins.
    const place = Buffer.alloc(14);
    place.writeUInt32LE(at, 10);
    files.push(Buffer.from('PK\x03\x04'), fields, Buffer.from(name), data);
    directory.push(Buffer.from('PK\x01\x02\0\0'), fields, place, Buffer.from(name));
    // 30 is the signature of 4 bytes and the 26 of `fields`.
    at += 30 + name.length + data.length;
  });
  // The end record after its signature. Only the total number of entries and the start of the
  // directory are filled in; the directory's size stays zero, so a reader has to do without it.
  const end = Buffer.alloc(18);
  end.writeUInt16LE(Object.keys(parts).length, 6);
  end.writeUInt32LE(at, 12);
  return Buffer.concat([...files, ...directory, Buffer.from('PK\x05\x06'), end]);
}

test('the table for translators has a line for each text, and an open one stays whole', () => {
  const table = path.join(copy, 'docs/i18n-translations.csv');
  expect(run('export-i18n-table.mjs')).toEqual({
    status: 0,
    stdout: `Exported ${count} rows → ${table}\n`,
    stderr: '',
  });
  const written = readFileSync(table, 'utf8');
  const lines = written.split('\n');
  // One line for the heading and one for each text. This also proves that no text brings a line
  // break of its own and that none follows the last row.
  expect(lines).toHaveLength(1 + count);
  expect(lines[0]).toBe('\uFEFFzh-CN,en-US');
  // Cells with a comma must be quoted, while the bare `、` must not be.
  for (const line of ['、,", "', '"8K,4K,2K,1K","8K,4K,2K,1K"'])
    expect(lines.filter((other) => other === line)).toHaveLength(1);
  expect(lines.filter((line) => line.includes('""'))).not.toEqual([]);

  // A folder with something in it can't be replaced by a file, so the rename fails as it would for
  // a table that another program holds open.
  rmSync(table);
  mkdirSync(path.join(table, 'open'), { recursive: true });
  expect(run('export-i18n-table.mjs').stderr).toBe(
    `Could not replace ${table} (file may be open). Wrote ${table}.tmp instead.\n`,
  );
  expect(readFileSync(`${table}.tmp`, 'utf8')).toBe(written);
});

// Each row tries one case of matching a Chinese and an English text to a key, or of reading a
// cell. Rows 5 and 8 are out of line on purpose: 5 is absent and 8 comes last, so a row's position
// in the XML can't stand for its number.
test('a filled-in table becomes the Spanish texts; what it lacks stays in English', async () => {
  const file = path.join(copy, 'filled.xlsx');
  const inline = (column: string, text: string) => `<c r="${column}" t="inlineStr"><is><t>${text}</t></is></c>`;
  // Text that begins with `<` goes in as a finished cell, which allows shared strings, styles and
  // numbers. Other text becomes an inline string in column A, B or C by its position.
  const row = (number: number, ...cells: string[]) =>
    `<row r="${number}">${
      cells.map((text, i) => (text.startsWith('<') ? text : inline(`${'ABC'[i]}${number}`, text))).join('')
    }</row>`;
  // `activeTab` counts from 0, so 1 means the sheet `Texts`, and the `wrong sheet` of the other
  // must not turn up. Shared string 1 has a phonetic reading that isn't part of its text. String 2
  // is split into two runs with a line break and an escaped carriage return, and still has to
  // become `Ir atrás`. `AC2` must not be taken for column C.
  writeFileSync(
    file,
    zip({
      'xl/workbook.xml': '<workbook><bookViews><workbookView activeTab="1"/></bookViews><sheets>'
        + '<sheet name="Notes" sheetId="1" r:id="rId1"/><sheet name="Texts" sheetId="2" r:id="rId2"/></sheets></workbook>',
      'xl/_rels/workbook.xml.rels':
        '<Relationships><Relationship Id="rId1" Type="x/worksheet" Target="worksheets/sheet1.xml"/>'
        + '<Relationship Id="rId2" Type="x/worksheet" Target="/xl/worksheets/sheet2.xml"/>'
        + '<Relationship Id="rId3" Type="x/sharedStrings" Target="sharedStrings.xml"/></Relationships>',
      'xl/sharedStrings.xml': '<sst><si/><si><t>返回</t><rPh sb="0" eb="2"><t>fanhui</t></rPh></si>'
        + '<si><r><rPr><b/></rPr><t xml:space="preserve"> Ir&#10;</t></r><r><t>atrás_x000D_ </t></r></si></sst>',
      'xl/worksheets/sheet1.xml': `<worksheet><sheetData>${
        row(2, '返回', 'Back', 'wrong sheet')
      }</sheetData></worksheet>`,
      'xl/worksheets/sheet2.xml': `<worksheet><sheetData>${
        [
          row(1, '取消', 'Cancel', 'es-ES'),
          row(
            2,
            '<c r="A2" t="s"><v>1</v></c>',
            'Back',
            '<c r="C2" s="1" t="s"><v>2</v></c><c r="AC2" t="s"><v>0</v></c>',
          ),
          row(3, '<c r="A3" s="1"/>', 'Save', 'L&apos;\\'),
          row(4, '8K,4K,2K,1K', '8K,4K,2K,1K', '8 K, 4 K,2 K,1 K'),
          row(6, '2 分钟,5 分钟,10 分钟,30 分钟', '2 min,5 min,10 min,30 min', 'dos,cinco,diez'),
          row(7, '取消', 'Cancel', '<c r="C7"><v>7</v></c>'),
          row(9, '应用', 'Apply', 'Aplicar'),
          row(10, '应用', 'App', 'Programa'),
          row(8, '、', ', ', ', '),
        ].join('')
      }</sheetData></worksheet>`,
    }),
  );
  // The import may neither leave temporary files behind nor lose one of the existing files.
  const before = readdirSync(path.join(copy, texts, 'es-ES'));

  const { status, stdout, stderr } = run('import-i18n-from-xlsx.mjs', file);
  // Row 6 offers three entries for a list of four, so that list is reported and keeps its English
  // entries.
  expect({ status, stderr }).toEqual({
    status: 0,
    stderr: expect.stringMatching(/^keyboardDriver\.\S+\.presets stays untranslated.*\n$/),
  });
  expect(stdout).toMatch(/^Imported \d+ keys -> .*es-ES\nMatched by zh-CN: \d+, fallback en-US: \d+, missing: \d+\n$/);
  expect(stdout).toContain(`Imported ${count} keys`);

  expect(readdirSync(path.join(copy, texts, 'es-ES'))).toEqual(before);
  // Loads what the tool wrote to the copy; the types come from the repository's own Spanish texts.
  const { esESResources: { common, keyboardDriver } } = await import(
    /* @vite-ignore */ path.join(copy, texts, 'es-ES/index.ts')
  ) as typeof import('@/locales/resources/es-ES');
  // `save` is found by its English text, since its Chinese cell is empty, and its apostrophe and
  // backslash must survive being written as source. `cancel` takes neither the heading `es-ES` nor
  // the number 7. 应用 stands in two rows, and the English `Apply` decides between them.
  expect(common).toMatchObject({
    back: 'Ir atrás',
    save: "L'\\",
    cancel: 'Cancel',
    listSeparator: ',',
    apply: 'Aplicar',
  });
  // The cell is split at its commas and each part trimmed, which removes the space before `4 K`.
  expect(keyboardDriver.performance.power.pollingOptions).toEqual(['8 K', '4 K', '2 K', '1 K']);
  expect(keyboardDriver.performance.dormancy.presets).toEqual(['2 min', '5 min', '10 min', '30 min']);
  expect(common.pagination.total).toBe('{{count}} items');
});

test("nothing is written without a table, or when the texts can't be read", () => {
  const spanish = path.join(copy, texts, 'es-ES');
  // The time of change reveals a file that was written again with the same content.
  const state = () => readdirSync(spanish).map((file) => [file, statSync(path.join(spanish, file)).mtimeMs]);
  const before = state();
  expect(run('import-i18n-from-xlsx.mjs')).toMatchObject({ status: 1, stderr: expect.stringContaining('Usage: ') });
  // Stays broken in the copy, so a test that needs the English texts there has to stand above this
  // one.
  writeFileSync(path.join(copy, texts, 'en-US/index.ts'), 'throw new Error("half an edit");');
  expect(run('import-i18n-from-xlsx.mjs', path.join(copy, 'filled.xlsx'))).toMatchObject({
    status: 1,
    stderr: expect.stringContaining('half an edit'),
  });
  expect(state()).toEqual(before);
});

// A blank answer counts as none, like null and undefined. The warning is remembered for the whole
// module, so three empty answers in a row give one. A rejected request isn't covered by the
// fallback: its error reaches the caller.
test('where the online service answers nothing the source text stays, and that is told once', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const answers = ['Hola', ' ', null, undefined];
  const asked = vi.fn(async () => answers.shift());
  const Translator = resilient(
    class {
      translate(..._text: string[]) {
        return asked();
      }
    },
  );
  const translator = new Translator({ appId: 'id', appKey: 'key' });
  const results = [];
  for (let i = 0; i < 4; i++) results.push(await translator.translate('Hello', 'en', 'es'));
  expect(results).toEqual(['Hola', 'Hello', 'Hello', 'Hello']);
  expect(warn).toHaveBeenCalledTimes(1);
  asked.mockRejectedValue(new Error('401'));
  await expect(translator.translate('Hello', 'en', 'es')).rejects.toThrow('401');
  warn.mockRestore();
});
