import { existsSync, readFileSync } from 'node:fs';
import path from 'node:path';
import { inflateRawSync } from 'node:zlib';

/**
 * The texts in the first three columns of an .xlsx workbook, row by row below the head of the sheet that was open last.
 * Numbers, dates and formulas are no texts, and come out empty.
 * @param {string} file
 * @returns {string[][]}
 */
export function readRows(file) {
  if (!existsSync(file)) throw new Error(`File not found: ${file}`);
  const part = unzip(readFileSync(file));
  const workbook = part('xl/workbook.xml');
  const relations = elements(part('xl/_rels/workbook.xml.rels'), 'Relationship');
  const related = (test) => {
    const relation = relations.find(test);
    return relation && part(path.posix.resolve('/xl', relation.attribute('Target')).slice(1));
  };

  const sheets = elements(workbook, 'sheet');
  const sheet = sheets[elements(workbook, 'workbookView')[0]?.attribute('activeTab') ?? 0] ?? sheets[0];
  const rows = elements(related((relation) => relation.attribute('Id') === sheet?.attribute('r:id')) ?? '', 'row');
  const shared = elements(related((relation) => relation.attribute('Type').endsWith('/sharedStrings')) ?? '', 'si');
  return rows.filter((row) => row.attribute('r') !== '1').map((row) => {
    const cells = elements(row.content, 'c');
    return ['A', 'B', 'C'].map((column) => {
      const cell = cells.find((other) => other.attribute('r')?.replace(/\d+$/, '') === column);
      return cell ? textOf(cell, shared) : '';
    });
  });
}

function textOf(cell, shared) {
  const [value, formula] = ['v', 'f'].map((name) => elements(cell.content, name)[0]);
  if (formula) return '';
  switch (cell.attribute('t')) {
    case 's':
      return joined(shared[Number(value.content)].content);
    case 'inlineStr':
      return joined(cell.content);
    case 'str':
      return decoded(value?.content ?? '');
    default:
      return '';
  }
}

/** A text in several styles comes in pieces. Beside them can stand how it is pronounced, which is no part of it. */
const joined = (xml) =>
  elements(xml.replace(/<rPh\b.*?<\/rPh>/gs, ''), 't').map(({ content }) => decoded(content)).join('');

/** All elements of that name, none of which may hold another of its kind. */
function elements(xml, name) {
  const pattern = new RegExp(`<${name}((?:\\s(?:"[^"]*"|[^">])*?)?)(?:/>|>(.*?)</${name}>)`, 'gs');
  return [...xml.matchAll(pattern)].map(([, attributes, content = '']) => ({
    content,
    attribute: (key) => attributes.match(new RegExp(`\\s${key}="([^"]*)"`))?.[1],
  }));
}

const named = { amp: '&', lt: '<', gt: '>', quot: '"', apos: "'" };

/** Besides XML's own escapes, spreadsheets write control characters as _x000D_. */
const decoded = (xml) =>
  xml.replace(/&(\w+);|&#(\d+);|(?:&#x([\da-f]+);|_x([\da-f]{4})_)/gi, (whole, name, decimal, ...hex) => (name
    ? named[name] ?? whole
    : String.fromCodePoint(decimal ? Number(decimal) : parseInt(hex[0] ?? hex[1], 16))));

/** Reads the parts of a zip archive by their names. */
function unzip(archive) {
  const end = archive.lastIndexOf('PK\x05\x06');
  if (end < 0) throw new Error('This is no .xlsx workbook: it has no directory of its parts.');
  const parts = new Map();
  for (let left = archive.readUInt16LE(end + 10), at = archive.readUInt32LE(end + 16); left > 0; left--) {
    const [name, extra, comment] = [28, 30, 32].map((offset) => archive.readUInt16LE(at + offset));
    parts.set(archive.toString('utf8', at + 46, at + 46 + name), at);
    at += 46 + name + extra + comment;
  }
  return (name) => {
    const entry = parts.get(name);
    if (entry === undefined) throw new Error(`The workbook lacks its part ${name}.`);
    const header = archive.readUInt32LE(entry + 42);
    const start = header + 30 + archive.readUInt16LE(header + 26) + archive.readUInt16LE(header + 28);
    const data = archive.subarray(start, start + archive.readUInt32LE(entry + 20));
    return (archive.readUInt16LE(entry + 10) === 0 ? data : inflateRawSync(data)).toString('utf8');
  };
}
