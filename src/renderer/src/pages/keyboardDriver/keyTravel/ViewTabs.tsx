/*
 * Switches the travel page between its custom and preset views. `useViewTab` holds the view shown
 * and resets it when the keyboard's preset type changes; `ViewTabs` draws the tabs and decides
 * whether a pick only changes the view or needs a confirmed change of the setting.
 */
import { type ReactNode, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { ConfirmDialog, Tab, TabList, Tabs } from '@/components/ui';
import { useQuestion } from '@/hooks/useQuestion';
import { changeSettings } from '@/store/device';
import { tell } from '@/store/edits';
import { CurrentPresetType } from '@shared/keyboard';

/** The last word, "beta" in every language, stands back. */
function PresetTabName() {
  // The first group is lazy, so it leaves ' beta' to the second: 'Presets beta' gives 'Presets'
  // and ' beta', while 'Presets' alone leaves `beta` undefined.
  const [, name, beta] = /^(.*?)( beta)?$/.exec(useTranslation().t('keyboardDriver.keyTravel.tabs.preset'))!;
  return <>{name}{beta && <span className="font-normal opacity-80">{beta}</span>}</>;
}

type ViewTab = 'custom' | 'preset';

/** The view that the keyboard's own setup asks for, until the user picks another one. */
export function useViewTab(currentPresetType: number) {
  const inForce: ViewTab = currentPresetType === CurrentPresetType.CUSTOM ? 'custom' : 'preset';
  // The tab is stored with the preset type that it was picked under, to notice when that is out of
  // date.
  const [shown, setShown] = useState({ tab: inForce, currentPresetType });
  // Set while rendering, so React renders again at once and the old tab is not shown. It can't
  // loop: the stored type then equals the current one.
  if (shown.currentPresetType !== currentPresetType) setShown({ tab: inForce, currentPresetType });
  return { tab: shown.tab, pick: (tab: ViewTab) => setShown({ tab, currentPresetType }) };
}

interface ViewTabsProps {
  currentPresetType: number;
  tab: ViewTab;
  onPick: (tab: ViewTab) => void;
  /**
   * A function, so that the page can place the tab list itself, above the keyboard.
   */
  children: (tabs: ReactNode) => ReactNode;
}

/** The choice between the two views. Leaving a preset that is in force has to be confirmed. */
export function ViewTabs({ currentPresetType, tab, onPick, children }: ViewTabsProps) {
  const { t } = useTranslation();
  // `onPick` is not called here: once the setting is CUSTOM, `useViewTab` moves the view over. If
  // the change fails, the preset view stays.
  const { ask, dialog } = useQuestion(() =>
    tell(changeSettings({ travelPreset: CurrentPresetType.CUSTOM }), { log: '切换到自定义失败:', isQuiet: true })
  );
  // Looking at the presets changes nothing on the keyboard, so it needs no question; neither does
  // going back to custom when that is in force.
  const choose = (next: ViewTab) => {
    if (next === 'custom' && currentPresetType !== CurrentPresetType.CUSTOM) ask();
    else onPick(next);
  };
  // Manual activation lets the arrow keys move the focus alone; otherwise passing over the custom
  // tab would already ask.
  return (
    <Tabs value={tab} onValueChange={choose} activationMode="manual" className="h-full">
      {children(
        <TabList look="segment" name={t('keyboardDriver.keyTravel.tabs.viewAriaLabel')}>
          <Tab value="custom">{t('keyboardDriver.keyTravel.tabs.custom')}</Tab>
          <Tab value="preset">
            <PresetTabName />
          </Tab>
        </TabList>,
      )}
      <ConfirmDialog
        {...dialog}
        title={t('keyboardDriver.keyTravel.switchCustom.dialogTitle')}
        about={t('keyboardDriver.keyTravel.switchCustom.dialogDescription')}
        cancel={t('keyboardDriver.keyTravel.switchCustom.cancel')}
        act={t('keyboardDriver.keyTravel.switchCustom.confirm')}
        working={t('keyboardDriver.keyTravel.switchCustom.saving')}
      />
    </Tabs>
  );
}
