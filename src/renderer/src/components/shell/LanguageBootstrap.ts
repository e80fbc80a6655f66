import { useEffect } from 'react';
import { changeAppLanguage, DEFAULT_LANGUAGE, isOfferedLanguage } from '@/locales';
import { useSettingsStore } from '@/store/settings';

/** Brings the texts, the document and the host's tray in line with the stored settings. */
export function syncLanguage(): void {
  const { language, setLanguage } = useSettingsStore.getState();
  if (isOfferedLanguage(language)) changeAppLanguage(language);
  else setLanguage(DEFAULT_LANGUAGE);
}

/** Mounted once, at the root. */
export function LanguageBootstrap(): null {
  const language = useSettingsStore((settings) => settings.language);
  useEffect(() => {
    if (!useSettingsStore.persist.hasHydrated()) return useSettingsStore.persist.onFinishHydration(syncLanguage);
    syncLanguage();
  }, [language]);
  return null;
}
