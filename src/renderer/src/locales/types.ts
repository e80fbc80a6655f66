/** The languages that have a table of texts. */
export type AppLanguage = 'zh-CN' | 'en-US' | 'es-ES';

/** The languages that the user can choose. */
export const APP_LANGUAGES = ['en-US', 'es-ES'] as const satisfies readonly AppLanguage[];
export type OfferedLanguage = (typeof APP_LANGUAGES)[number];

export const DEFAULT_LANGUAGE: OfferedLanguage = 'en-US';
export const LANGUAGE_STORAGE_KEY = 'lumivane-language';

export const isOfferedLanguage = (language: unknown): language is OfferedLanguage =>
  APP_LANGUAGES.some((offered) => offered === language);
