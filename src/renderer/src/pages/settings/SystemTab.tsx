import { useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Panel, PanelSection, Setting, Switch } from '@/components/ui';
import { useSettingsStore } from '@/store/settings';

/** What the program has to do with the computer that it runs on. */
export function SystemTab({ version }: { version: string }) {
  const { t } = useTranslation();
  return (
    <Panel>
      <PanelSection>
        <Setting label={t('settings.autoLaunch')} help={t('settings.autoLaunchDesc')}>
          <AutoLaunchSwitch />
        </Setting>
      </PanelSection>
      <PanelSection className="settings-version">
        <p>{t('settings.appVersion')}</p>
        <p className="font-mono selectable">{version || t('common.loading')}</p>
      </PanelSection>
    </Panel>
  );
}

/** Shows what the system has taken over, not what was asked of it. */
function AutoLaunchSwitch(props: { id?: string }) {
  const { autoLaunch, setAutoLaunch } = useSettingsStore();
  const [isSaving, setSaving] = useState(false);

  const change = async (on: boolean) => {
    if (isSaving) return;
    setSaving(true);
    try {
      await setAutoLaunch(on);
    } catch (error) {
      console.error('Failed to set auto launch:', error);
    } finally {
      setSaving(false);
    }
  };
  // Not `disabled`, which would take the focus away.
  return <Switch {...props} checked={autoLaunch} aria-disabled={isSaving} onCheckedChange={(on) => void change(on)} />;
}

export function useVersion(): string {
  const [version, setVersion] = useState('');
  useEffect(() => {
    window.updater?.getVersion().then(setVersion, (error) => console.error('Failed to load app version:', error));
  }, []);
  return version;
}
