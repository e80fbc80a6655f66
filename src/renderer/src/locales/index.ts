export { EFFECT_LABEL_KEY_MAP, localizeLabel } from './catalogueLabels';
export type { TextKey } from './keys';
export { changeAppLanguage, hasText, readStoredLanguage, translate } from './service';
export { APP_LANGUAGES, DEFAULT_LANGUAGE, isOfferedLanguage, LANGUAGE_STORAGE_KEY } from './types';
export type { AppLanguage, OfferedLanguage } from './types';
