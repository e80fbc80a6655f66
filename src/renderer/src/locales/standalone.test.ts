import { afterEach, expect, test, vi } from 'vitest';

afterEach(() => vi.unstubAllGlobals());

const names = ['$t', '$$t', '$deepScan', '$changeLang', '_getJSONKey', 'langMap'];
const lang = Object.fromEntries(['zhcn', 'zhtw', 'en', 'ja'].map((language) => [language, { name: language }]));

async function load(language: string, stored?: string, others: object = {}) {
  const storage = new Map(stored ? [['lang', stored]] : []);
  vi.stubGlobal('navigator', { language });
  vi.stubGlobal('localStorage', {
    getItem: (name: string) => storage.get(name) ?? null,
    setItem: (name: string, text: string) => storage.set(name, text),
  });
  for (const [name, value] of Object.entries({
    ...Object.fromEntries(names.map((name) => [name, undefined])),
    lang,
    ...others,
  })) {
    vi.stubGlobal(name, value);
  }
  vi.resetModules();
  await import('./standalone');
  return { page: globalThis as unknown as Record<string, (...args: unknown[]) => unknown>, storage };
}

test.each([
  ['en-GB', undefined, 'en'],
  ['zh-Hant-TW', undefined, 'zhtw'],
  ['zh-SG', undefined, 'zhcn'],
  ['de-DE', undefined, 'zhcn'],
  ['en-GB', 'ja', 'ja'],
  ['en-GB', 'toString', 'en'],
])('a browser in %s that remembers %s gets %s', async (browser, stored, language) => {
  const { page } = await load(browser, stored);
  expect(page.$t('name')).toBe(language);
});

test('another language is remembered, an unknown one changes nothing, and an older $t stays', async () => {
  const { page, storage } = await load('en-US');
  page.$changeLang('ja');
  page.$changeLang('de');
  expect([page.$t('name'), page.$t('constructor', 'none'), storage.get('lang')]).toEqual(['ja', 'none', 'ja']);
  expect(page._getJSONKey('en', { a: { en: 'A', ja: 'あ' }, b: { ja: 'い' } })).toEqual({ a: 'A' });

  const older = () => 'older';
  expect((await load('en-US', 'ja', { $t: older })).page.$t).toBe(older);
});
