/**
 * Translation for pages that stand alone, without the program's service: `$t` and its company as globals, over one table
 * for each language in a global `lang`. No page of the program loads it.
 */
type Package = Record<string, string>;

interface Translate {
  (key: string, fallback?: string, namespace?: string): string | undefined;
  locale?(texts: Package, namespace: string): void;
}

interface Globals {
  lang?: Record<string, Package | undefined>;
  langMap: Record<string, Package>;
  $t: Translate;
  $$t<T>(text: T): T;
  $deepScan<T>(value: T): T;
  $changeLang(language: string): void;
  _getJSONKey(language: string, table: Record<string, Package>): Package;
}

const LANGUAGES = ['zhcn', 'ja', 'ko', 'ru', 'en', 'fa', 'zhtw'];
const NAMESPACE = 'lang';
const STORED = 'lang';

/** Where the part before the first hyphen does not tell enough. */
const tags = new Map([
  ...['zh-tw', 'zh-hk', 'zh-mo', 'zh-hant', 'zh-hant-tw', 'zh-hant-hk', 'zh-hant-mo'].map((tag) =>
    [tag, 'zhtw'] as const
  ),
  ['zh', 'zhcn'],
]);

const page = globalThis as unknown as Globals;
const packages = new Map<string, Package>();
/** Texts by their ids, in each language. */
const ownTable: Record<string, Package> = {};

const translate: Translate = (key, fallback, namespace = NAMESPACE) => {
  const texts = packages.get(namespace);
  return texts && Object.hasOwn(texts, key) ? texts[key] : fallback;
};
translate.locale = (texts, namespace) => void packages.set(namespace, texts);

page.$t ??= translate;
page.$$t = (text) => text;
page.$deepScan = (value) => value;
page._getJSONKey = (language, table) =>
  Object.fromEntries(
    Object.entries(table).flatMap(([id, texts]) => (Object.hasOwn(texts, language) ? [[id, texts[language]]] : [])),
  );
page.langMap = Object.fromEntries(
  LANGUAGES.map((language) => [language, page.lang?.[language] ?? page._getJSONKey(language, ownTable)]),
);

const isKnown = (language: string | null | undefined): language is string =>
  !!language && Object.hasOwn(page.langMap, language);
const choose = (language: string) => page.$t.locale?.(page.langMap[language], NAMESPACE);

page.$changeLang = (language) => {
  if (!isKnown(language)) return;
  try {
    localStorage.setItem(STORED, language);
  } catch {
    // It counts until the page closes.
  }
  choose(language);
};

function stored(): string | null {
  try {
    return localStorage.getItem(STORED);
  } catch {
    return null;
  }
}

function ofBrowser(): string | undefined {
  const tag = navigator.language.toLowerCase();
  const [family] = tag.split('-', 1);
  return tags.get(tag) ?? tags.get(family) ?? family;
}

choose([stored(), ofBrowser()].find(isKnown) ?? 'zhcn');

export {};
