import { startTransition } from 'react';
import { useTranslation } from 'react-i18next';
import { useNavigate } from 'react-router';
import './quickEntries.css';
import { QuickEntryCard } from './QuickEntryCard';
import { LIGHT_SYNC_QUICK_ENTRY_META } from './quickEntries';

/** The ways into the lighting studio. */
export function LightSyncPanel() {
  const { t } = useTranslation();
  const navigate = useNavigate();
  return (
    <div className="quick-entries">
      {LIGHT_SYNC_QUICK_ENTRY_META.map(({ key, icon, titleKey, hudLabel, descriptionKey, path }, index) => (
        <QuickEntryCard key={key} variant={key} icon={icon} hudLabel={hudLabel} staggerIndex={index}
          title={t(titleKey)} description={t(descriptionKey)} onSelect={() => startTransition(() => void navigate(path))} />
      ))}
    </div>
  );
}
