import { flatten, nest } from './trees.mjs';

/**
 * The Spanish tree from what translators wrote beside the Chinese and the English texts. What they left out stays in
 * English, so the tree is always whole.
 * @param {{ zh: import('./trees.mjs').Tree; en: import('./trees.mjs').Tree }} trees
 * @param {string[][]} rows Chinese, English, Spanish
 */
export function translate({ zh, en }, rows) {
  const { byBoth, byChinese, byEnglish } = translationsOf(rows);
  const english = flatten(en);
  const count = { matched: 0, fallback: 0, missing: 0 };
  const torn = [];

  const translateList = (key, source) => {
    const joined = source.join(',');
    const parts = (byEnglish.get(joined) ?? byChinese.get(joined))?.split(',').map((part) => part.trim());
    if (parts?.length === source.length) {
      count.matched++;
      return parts;
    }
    // Commas inside its sentences tear a list apart, and pages count on its length.
    if (parts) torn.push(key);
    count.missing++;
    return source;
  };

  const translateText = (chinese, english) => {
    const both = pair(chinese, english);
    const [text, how] = byBoth.has(both)
      ? [byBoth.get(both), 'matched']
      : byChinese.has(chinese)
      ? [byChinese.get(chinese), 'matched']
      : byEnglish.has(english)
      ? [byEnglish.get(english), 'fallback']
      : [english || chinese, 'missing'];
    count[how]++;
    return text;
  };

  const spanish = new Map([...flatten(zh)].map(([key, chinese]) => {
    const source = english.get(key) ?? '';
    const list = [source, chinese].find(Array.isArray);
    return [key, list ? translateList(key, list) : translateText(String(chinese), String(source))];
  }));
  return { tree: nest(spanish), keys: spanish.size, ...count, torn };
}

function translationsOf(rows) {
  /** One Chinese word may stand for several English ones. */
  const byBoth = new Map();
  const byChinese = new Map();
  const byEnglish = new Map();
  for (const [chinese, english, spanish] of rows.map((cells) => cells.map(plain))) {
    if (!spanish) continue;
    if (chinese && english) byBoth.set(pair(chinese, english), spanish);
    if (chinese) byChinese.set(chinese, spanish);
    if (english) byEnglish.set(english, spanish);
  }
  return { byBoth, byChinese, byEnglish };
}

const pair = (chinese, english) => `${chinese}\n${english}`;

/** Texts are single lines. */
const plain = (text) => text.trim().replace(/\s*[\r\n]+\s*/g, ' ');
