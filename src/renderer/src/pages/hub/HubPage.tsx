/*
 * Lays out the start page as tabs and keeps the chosen one in a stored value. HubTabs draws the
 * buttons and this page the panels, both from HUB_TAB_META, so their values match.
 */
import { TabPanel, Tabs } from '@/components/ui';
import { useStoredValue } from '@/hooks/useStoredValue';
import './hub.css';
import { HubTabs } from './parts/HubTabs';
import { LightSyncPanel } from './parts/LightSyncPanel';
import { MyDevicesPanel } from './parts/MyDevicesPanel';
import type { StudioPage } from './parts/quickEntries';
import { DEFAULT_TAB, HUB_ACTIVE_TAB_STORAGE_KEY, HUB_TAB_META, normalizeHubTab } from './parts/tabs';

/** Where the program opens: every keyboard at a glance. */
export function HubPage({ studio }: { studio: readonly StudioPage[] }) {
  // The stored text may name a tab that is not in the list, so it passes through normalizeHubTab
  // on the way in and out.
  const [stored, store] = useStoredValue(HUB_ACTIVE_TAB_STORAGE_KEY, DEFAULT_TAB);
  return (
    <main className="hub-page">
      <h1 className="sr-only">Lumivane</h1>
      <Tabs value={normalizeHubTab(stored)} onValueChange={(tab) => store(normalizeHubTab(tab))}>
        <HubTabs />
        {HUB_TAB_META.map(({ value }) => (
          <TabPanel key={value} value={value}>
            {value === DEFAULT_TAB ? <MyDevicesPanel /> : <LightSyncPanel pages={studio} />}
          </TabPanel>
        ))}
      </Tabs>
    </main>
  );
}
