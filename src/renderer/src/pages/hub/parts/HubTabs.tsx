/*
 * Draws one tab button per entry of HUB_TAB_META, in that order; the Tabs element in HubPage knows
 * which is chosen.
 */
import { useTranslation } from 'react-i18next';
import { Tab, TabList } from '@/components/ui';
import { HUB_TAB_META } from './tabs';

export function HubTabs() {
  const { t } = useTranslation();
  return (
    <TabList name={t('hub.myDevices')} className="hub-tabs">
      {HUB_TAB_META.map(({ value, labelKey, icon: Icon }) => (
        <Tab key={value} value={value} icon={<Icon />}>{t(labelKey)}</Tab>
      ))}
    </TabList>
  );
}
