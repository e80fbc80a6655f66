/*
 * Turns the studio pages it is given into cards, in the same order, and navigates to a page's path
 * when its card is pressed. Icon and path come from the page, the texts from
 * LIGHT_SYNC_QUICK_ENTRY_META.
 */
import { startTransition } from 'react';
import { useTranslation } from 'react-i18next';
import { useNavigate } from 'react-router';
import './quickEntries.css';
import { QuickEntryCard } from './QuickEntryCard';
import { LIGHT_SYNC_QUICK_ENTRY_META, quickEntryKey, type StudioPage } from './quickEntries';

/** The ways into the lighting studio. */
export function LightSyncPanel({ pages }: { pages: readonly StudioPage[] }) {
  const { t } = useTranslation();
  const navigate = useNavigate();
  return (
    <div className="quick-entries">
      {pages.map((page, index) => {
        // '/light-sync/editor' gives 'editor', which selects the texts here and the colours in the
        // card. An ending without an entry would make the destructuring below throw.
        const key = quickEntryKey(page);
        const { titleKey, hudLabel, descriptionKey } = LIGHT_SYNC_QUICK_ENTRY_META[key];
        return (
          <QuickEntryCard
            key={key}
            variant={key}
            icon={page.icon}
            hudLabel={hudLabel}
            staggerIndex={index}
            title={t(titleKey)}
            description={t(descriptionKey)}
            onSelect={() => startTransition(() => void navigate(page.path))}
          />
        );
      })}
    </div>
  );
}
