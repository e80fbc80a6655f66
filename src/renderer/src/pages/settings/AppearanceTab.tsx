import { type LucideIcon, Monitor, Moon, Sun } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { ChoiceCard, Choices, Panel, PanelSection, useTheme } from '@/components/ui';
import type { OfferedLanguage, TextKey } from '@/locales';
import { useSettingsStore } from '@/store/settings';

const languages: [OfferedLanguage, TextKey][] = [
  ['en-US', 'settings.languageEnUS'],
  ['es-ES', 'settings.languageEsES'],
];

const themes: [string, TextKey, LucideIcon][] = [
  ['system', 'settings.themeSystem', Monitor],
  ['light', 'settings.themeLight', Sun],
  ['dark', 'settings.themeDark', Moon],
];

export function AppearanceTab() {
  const { t } = useTranslation();
  const { theme = 'dark', setTheme } = useTheme();
  const { language, setLanguage } = useSettingsStore();
  return (
    <Panel>
      <PanelSection title={t('settings.language')} about={t('settings.languageDesc')}>
        <Choices
          className="settings-choices"
          name={t('settings.language')}
          value={language}
          onValueChange={setLanguage}
        >
          {languages.map(([value, name]) => <ChoiceCard key={value} value={value} lang={value}>{t(name)}</ChoiceCard>)}
        </Choices>
      </PanelSection>
      <PanelSection title={t('settings.theme')} about={t('settings.themeDesc')}>
        <Choices className="settings-choices" name={t('settings.theme')} value={theme} onValueChange={setTheme}>
          {themes.map(([value, name, Icon]) => (
            <ChoiceCard key={value} value={value} picture={<Picture theme={value} />}>
              <Icon />
              {t(name)}
            </ChoiceCard>
          ))}
        </Choices>
      </PanelSection>
    </Panel>
  );
}

/** A keyboard on its desk by night, by day, or half and half. */
const Picture = ({ theme }: { theme: string }) => (
  <span className={`theme-picture ${theme === 'system' ? 'dark' : theme}`}>
    <i />
    {theme === 'system' && (
      <span className="theme-picture light">
        <i />
      </span>
    )}
  </span>
);
