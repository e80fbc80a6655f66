import { CornerUpLeft, MonitorCog, SunMoon } from 'lucide-react';
import { Tabs } from 'radix-ui';
import { type ReactNode, useEffect } from 'react';
import { useTranslation } from 'react-i18next';
import { isHostEnvironment } from '@/apis/hid';
import { AsidePage } from '@/components/shell';
import { focusQuietly } from '@/components/ui/Tabs';
import { useSettingsStore } from '@/store/settings';
import { AppearanceTab } from './AppearanceTab';
import { SystemTab, useVersion } from './SystemTab';
import './settings.css';

export default function SettingsPage() {
  const { t } = useTranslation();
  const isDesktop = isHostEnvironment();
  const version = useVersion();
  const initializeSettings = useSettingsStore((settings) => settings.initializeSettings);
  useEffect(() => void initializeSettings(), [initializeSettings]);

  return (
    <AsidePage title={t('settings.title')} backIcon={<CornerUpLeft />} className="settings-page">
      <Tabs.Root className="settings-body" orientation="vertical" defaultValue={isDesktop ? 'system' : 'appearance'}>
        <Tabs.List className="settings-tabs" aria-label={t('settings.title')}>
          {isDesktop && <SettingsTab value="system" icon={<MonitorCog />} title={t('settings.system')} />}
          <SettingsTab value="appearance" icon={<SunMoon />} title={t('settings.appearance')} />
        </Tabs.List>
        <Section value="system" title={t('settings.system')}>
          <SystemTab version={version} />
        </Section>
        <Section value="appearance" title={t('settings.appearance')}>
          <AppearanceTab />
        </Section>
      </Tabs.Root>
    </AsidePage>
  );
}

const SettingsTab = ({ value, icon, title }: { value: string; icon: ReactNode; title: string }) => (
  <Tabs.Trigger value={value} onMouseDown={focusQuietly}>
    {icon}
    {title}
  </Tabs.Trigger>
);

const Section = ({ value, title, children }: { value: string; title: string; children: ReactNode }) => (
  <Tabs.Content value={value} tabIndex={-1} className="ui-tab-panel">
    <h2>{title}</h2>
    {children}
  </Tabs.Content>
);
