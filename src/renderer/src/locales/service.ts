import { createInstance } from 'i18next';
import { initReactI18next } from 'react-i18next';
import type { TextKey } from './keys';
import { enUSResources } from './resources/en-US';
import { esESResources } from './resources/es-ES';
import { zhCNResources } from './resources/zh-CN';
import { APP_LANGUAGES, DEFAULT_LANGUAGE, isOfferedLanguage, LANGUAGE_STORAGE_KEY } from './types';
import type { OfferedLanguage } from './types';

export function readStoredLanguage(): OfferedLanguage {
  if (typeof window === 'undefined') return DEFAULT_LANGUAGE;
  try {
    const stored = window.localStorage.getItem(LANGUAGE_STORAGE_KEY);
    return isOfferedLanguage(stored) ? stored : DEFAULT_LANGUAGE;
  } catch {
    return DEFAULT_LANGUAGE;
  }
}

/** Texts never refer to each other, so a user's "$t(...)" stays as typed: no input contains this mark. */
const NO_NESTING = '\0';

const service = createInstance();

// Everything is at hand, so the service is ready when this module has loaded: the first frame is translated.
void service.use(initReactI18next).init({
  resources: {
    'zh-CN': { translation: zhCNResources },
    'en-US': { translation: enUSResources },
    'es-ES': { translation: esESResources },
  },
  lng: readStoredLanguage(),
  fallbackLng: DEFAULT_LANGUAGE,
  supportedLngs: APP_LANGUAGES,
  load: 'currentOnly',
  initAsync: false,
  nsSeparator: false,
  returnNull: false,
  returnedObjectHandler: (key: string, _value: unknown, options: { defaultValue?: string }) =>
    options.defaultValue ?? key,
  interpolation: { escapeValue: false, nestingPrefix: NO_NESTING, nestingSuffix: NO_NESTING },
  react: { useSuspense: false },
});

/** For code outside screens; screens use `useTranslation`, which redraws them when the language changes. */
export const translate = service.t;

/** The language of the texts on the screen. */
export const currentLanguage = () => service.language as OfferedLanguage;

/** Whether `key` names a text: a ready message or a group of texts does not. */
export const hasText = (key: string): key is TextKey => service.exists(key, { returnObjects: false });

export function changeAppLanguage(language: string): void {
  const applied = isOfferedLanguage(language) ? language : DEFAULT_LANGUAGE;
  void service.changeLanguage(applied);
  if (typeof window === 'undefined') return;
  try {
    window.localStorage.setItem(LANGUAGE_STORAGE_KEY, applied);
  } catch {
    // The language still holds until the application ends.
  }
  document.documentElement.lang = applied;
  window.settingsBridge?.setLanguage(applied).catch(() => undefined);
}
