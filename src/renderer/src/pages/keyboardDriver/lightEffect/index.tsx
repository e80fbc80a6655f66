/*
 * Puts the keyboard with its lights above or beside the controls of one tab. The selection is
 * created here and handed to both the stage and the back light panel, so what is selected on the
 * caps is what the panel works on. The drafts of colours travel separately, through the page
 * context.
 */
import { useDeferredValue, type ReactNode, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { DevicePage } from '@/components/keyboard';
import { MusicEffect, useShowsNoMusic } from '@/components/music';
import { Tab, TabList, TabPanel, Tabs } from '@/components/ui';
import { lightingTabs } from '@/data/deviceConfig';
import { useDeviceConfig } from '@/hooks/useActiveKeyboard';
import { useHasKeyboardSetting, useLightStore } from '@/store/device';
import { queueLaterEdits } from '@/store/edits';
import { BackLightEffect } from './BackLightEffect';
import { LightEffectKeyboard } from './keyboard/LightEffectKeyboard';
import './lightEffect.css';
import { createLightPage, LightPageContext } from './lightPage';
import { LocalizedLabel } from './LocalizedLabel';
import { useLightSelection } from './useLightSelection';
import { LogoLightEffect, SideLightEffect } from './ZoneLightEffect';

/** The other lights by the tabs of the catalogue; the back light, 0, shares the selection with the keyboard. */
const panels: Readonly<Record<string, ReactNode>> = {
  1: <LogoLightEffect />,
  2: <SideLightEffect />,
  3: <MusicEffect />,
};
/**
 * Tabs work with texts while the catalogue has other values, hence the String calls wherever the
 * two meet.
 */
const MUSIC = '3';

/** Music that came along from another keyboard can be ended here, too. */
function useTabs(chosen?: string) {
  // Without a configuration there are no own tabs.
  const own = useDeviceConfig()?.lighting.tabList ?? [];
  const isOpen = useLightStore((state) => state.openMusicService);
  const showsNone = useShowsNoMusic();
  // The chosen tab counts by itself, so that it does not vanish under the user when the music
  // ends.
  const isGuest = !own.includes(lightingTabs.music) && (chosen === MUSIC || (isOpen && !showsNone));
  return isGuest ? [...own, lightingTabs.music] : own;
}

/** The keyboard's own light: its effects, and a colour for each key. */
export default function LightEffectPage() {
  const { t } = useTranslation();
  // React calls the function once, so the page object stays the same for as long as the page is
  // mounted.
  const [page] = useState(createLightPage);
  const [chosen, setChosen] = useState<string>();
  const tabs = useTabs(chosen);
  const selecting = useLightSelection();
  // At once, so many controls would hold up the page.
  const isRead = useDeferredValue(useHasKeyboardSetting('effect'));
  // A choice that this keyboard lacks falls back to its first tab, or to 0 with no tabs. `chosen`
  // itself is kept and applies again once a keyboard has that tab.
  const tabValue = tabs.some(({ value }) => String(value) === chosen) ? chosen! : String(tabs[0]?.value ?? 0);
  const label = t('keyboardDriver.lightEffect.paramsAriaLabel');

  const choose = (tab: string) => {
    queueLaterEdits();
    setChosen(tab);
  };
  const head = (
    <TabList name={label}>
      {tabs.map(({ value, label: text }) => (
        <Tab key={value} value={String(value)}>
          <LocalizedLabel text={text} />
        </Tab>
      ))}
    </TabList>
  );
  // The key mounts a new panel for each tab, so state inside a panel is lost on a change. The
  // selection survives, since its hook runs in the page.
  return (
    <LightPageContext value={page}>
      <Tabs value={tabValue} onValueChange={choose} className="h-full">
        <DevicePage label={label} stage={<LightEffectKeyboard tabValue={tabValue} selecting={selecting} />} head={head}>
          <TabPanel key={tabValue} value={tabValue} className={tabValue === MUSIC ? 'grid min-h-full' : 'light-panes'}>
            {isRead && (tabValue === '0' ? <BackLightEffect selecting={selecting} /> : panels[tabValue])}
          </TabPanel>
        </DevicePage>
      </Tabs>
    </LightPageContext>
  );
}
