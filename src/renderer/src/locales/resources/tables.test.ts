/*
 * Holds the three languages against each other. Each tree is flattened once into a list of keys
 * and leaves, and the tests then compare these lists with the English one. Some tests pair entries
 * by position alone, which means something only while the first test, on keys and order, passes.
 */
import { describe, expect, it } from 'vitest';
import { EFFECT_LABEL_KEY_MAP } from '../catalogueLabels';
import { enUSResources } from './en-US';
import { esESResources } from './es-ES';
import { zhCNResources } from './zh-CN';

type Leaf = string | string[];

/**
 * Walks down the tree and joins the names with dots: `{ a: { b: 'x' } }` gives `[['a.b', 'x']]`. A
 * list counts as one leaf and is not entered.
 */
function leaves(tree: object, path = ''): [key: string, leaf: Leaf][] {
  return Object.entries(tree).flatMap(([name, node]: [string, Leaf | object]) =>
    typeof node === 'string' || Array.isArray(node)
      ? [[path + name, node] as [string, Leaf]]
      : leaves(node, `${path}${name}.`)
  );
}

/**
 * Sorted, because a translation may name the values in another order; one that is used twice
 * counts twice.
 */
const placeholders = (text: string) => (text.match(/\{\{\w+\}\}/g) ?? []).sort().join('');
/**
 * Writes a list with one part for each element, so that two elements without placeholders give
 * "[|]" and a third one would be noticed.
 */
const shape = ([key, leaf]: [string, Leaf]) =>
  Array.isArray(leaf) ? `${key} [${leaf.map(placeholders).join('|')}]` : `${key} ${placeholders(leaf)}`;

const english = leaves(enUSResources);
const tables = { 'en-US': english, 'es-ES': leaves(esESResources), 'zh-CN': leaves(zhCNResources) };

/** Names, signs and codes that no language translates. */
const SAME_EVERYWHERE = new Set([
  '简体中文',
  'English',
  'Español',
  'URL',
  'https://www.example.com',
  '8K,4K,2K,1K',
  'Fn',
  '+',
  'UID:',
]);

/** Words and names of functions that players in Spanish use as they are. */
const SAME_IN_SPANISH = new Set([
  'No',
  'Editor',
  'Esports',
  'App',
  'Multimedia',
  'Launchpad',
  'Muhenkan',
  'Henkan',
  'Kanji',
  'Rapid Trigger (RT)',
  'Rapid Snap (RS)',
  'Mod-Tap (MT)',
  '2 min,5 min,10 min,30 min',
]);

describe.each(Object.entries(tables))('the texts in %s', (_language, table) => {
  it('have the keys, the order, the lists and the placeholders of the English ones', () => {
    expect(table.map(shape)).toEqual(english.map(shape));
  });

  it('are single lines of plain text', () => {
    // Refuses empty texts, line breaks, tabs, angle brackets, double blanks and "$t(", with which
    // i18next would put in another text. Braces may stand only in whole placeholders: "{{name}"
    // leaves some behind and is reported.
    const odd = table.filter(([, leaf]) =>
      [leaf].flat().some((text) =>
        text === '' || /[\n\r\t<>]|  |\$t\(/.test(text) || /[{}]/.test(text.replace(/\{\{\w+\}\}/g, ''))
      )
    );
    expect(odd).toEqual([]);
  });
});

it.each(['es-ES', 'zh-CN'] as const)('the texts in %s are translated', (language) => {
  const mayStay = (text: string) => SAME_EVERYWHERE.has(text) || (language === 'es-ES' && SAME_IN_SPANISH.has(text));
  // `String` joins a list with commas, which is why the sets of exceptions hold entries such as
  // "8K,4K,2K,1K".
  const left = tables[language].filter(([, leaf], at) =>
    String(leaf) === String(english[at][1]) && !mayStay(String(leaf))
  );
  expect(left).toEqual([]);
});

it('pieces of sentences keep the blanks that join them in Spanish', () => {
  // Gives the blank at the start and at the end, each empty if there is none: " of" gives [" ",
  // ""]. The middle takes as little as it can, so the last group gets the closing blank.
  const edges = (leaf: Leaf) => /^( ?)[^]*?( ?)$/.exec(String(leaf))!.slice(1);
  const joined = english.flatMap(([key, leaf], at) =>
    edges(leaf).join('') && key !== 'common.listSeparator' ? [[key, edges(leaf), edges(tables['es-ES'][at][1])]] : []
  );
  // Keeps the loop below from passing with nothing to check; the number changes with the English
  // texts that begin or end in a blank.
  expect(joined).toHaveLength(4);
  for (const [key, wanted, found] of joined) expect(found, String(key)).toEqual(wanted);
});

it('the labels of the device catalogue are their own Chinese texts', () => {
  // A Chinese text below "device" that is reworded without its label in the table fails here, and
  // so does a label with a wrong key.
  const chinese = new Map(tables['zh-CN']);
  for (const [label, key] of Object.entries(EFFECT_LABEL_KEY_MAP)) expect(chinese.get(`device.${key}`)).toBe(label);
});
