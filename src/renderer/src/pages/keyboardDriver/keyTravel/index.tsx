import { Keyboard } from 'lucide-react';
import { type ReactNode, useId, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { DevicePage } from '@/components/keyboard';
import { ConfirmDialog, EmptyState, Switch, Tab, TabList, Tabs } from '@/components/ui';
import { changeSettings, useKeyboardSetting } from '@/store/device';
import { tell } from '@/store/edits';
import { CurrentPresetType } from '@shared/keyboard';
import { KeyTravelActionRail } from './keyboard/KeyTravelActionRail';
import { KeyTravelKeyboard } from './keyboard/KeyTravelKeyboard';
import { KeyTravelPanel } from './panel/KeyTravelPanel';
import { KeyTravelPreset } from './presets/KeyTravelPreset';
import { usePresetPreview } from './presets/usePresetPreview';
import { KeyTravelDataProvider, useKeyTravelData } from './state/KeyTravelData';

function NothingSelected() {
  const { t } = useTranslation();
  return (
    <EmptyState role="status" className="h-full" icon={<Keyboard />} title={t('keyboardDriver.keyTravel.empty.title')}
      about={t('keyboardDriver.keyTravel.empty.description')} />
  );
}

interface ViewProps {
  /** The choice between the views, on keyboards that have both. */
  tabs?: ReactNode;
}

interface CustomViewProps extends ViewProps {
  showQuickTravelData: boolean;
  onShowQuickTravelChange: (isShown: boolean) => void;
}

/** Each key as the user wants it. */
function KeyTravelCustomView({ tabs, showQuickTravelData, onShowQuickTravelChange }: CustomViewProps) {
  const { t } = useTranslation();
  const { hasSelection } = useKeyTravelData().selection;
  const id = useId();
  const quickTravel = (
    <div className="flex items-center gap-2">
      <Switch id={id} checked={showQuickTravelData} onCheckedChange={onShowQuickTravelChange} />
      <label htmlFor={id}>{t('keyboardDriver.keyTravel.quickTravel')}</label>
    </div>
  );
  return (
    <DevicePage label={t('keyboardDriver.keyTravel.triggerPanelAriaLabel')} stage={(
      <KeyTravelKeyboard showQuickTravelData={showQuickTravelData} above={tabs} under={quickTravel}
        actionRail={<KeyTravelActionRail />} />
    )}>
      {hasSelection ? <KeyTravelPanel /> : <NothingSelected />}
    </DevicePage>
  );
}

/** Ready-made setups. */
function KeyTravelPresetTabView({ tabs, currentPresetType }: ViewProps & { currentPresetType: number }) {
  const { t } = useTranslation();
  const { preview, tryOut } = usePresetPreview(currentPresetType);
  return (
    <DevicePage label={t('keyboardDriver.keyTravel.presetPanelAriaLabel')}
      stage={<KeyTravelKeyboard showQuickTravelData preview={preview} above={tabs} under={<span />} />}>
      <KeyTravelPreset currentPresetType={currentPresetType} tryOut={tryOut} />
    </DevicePage>
  );
}

/** The last word, "beta" in every language, stands back. */
function PresetTabName() {
  const [, name, beta] = /^(.*?)( beta)?$/.exec(useTranslation().t('keyboardDriver.keyTravel.tabs.preset'))!;
  return <span>{name}{beta && <span className="font-normal opacity-80">{beta}</span>}</span>;
}

type ViewTab = 'custom' | 'preset';

/** The view that the keyboard's own setup asks for, until the user picks another one. */
function useViewTab(currentPresetType: number) {
  const inForce: ViewTab = currentPresetType === CurrentPresetType.CUSTOM ? 'custom' : 'preset';
  const [picked, setPicked] = useState<{ tab: ViewTab; during: number } | null>(null);
  const tab = picked?.during === currentPresetType ? picked.tab : inForce;
  return { tab, pick: (next: ViewTab) => setPicked({ tab: next, during: currentPresetType }) };
}

function KeyTravelPageInner() {
  const { t } = useTranslation();
  const { is8kKeyboard } = useKeyTravelData().limits;
  const currentPresetType = useKeyboardSetting('travelPreset');
  const { tab, pick } = useViewTab(currentPresetType);
  const [showQuickTravelData, onShowQuickTravelChange] = useState(false);
  const [isLeavingPreset, setLeavingPreset] = useState(false);
  const custom = { showQuickTravelData, onShowQuickTravelChange };
  if (!is8kKeyboard) return <KeyTravelCustomView {...custom} />;

  const choose = (next: ViewTab) => {
    if (next === 'custom' && currentPresetType !== CurrentPresetType.CUSTOM) setLeavingPreset(true);
    else pick(next);
  };
  const leavePreset = () =>
    tell(changeSettings({ travelPreset: CurrentPresetType.CUSTOM }), { log: '切换到自定义失败:', isQuiet: true });
  const tabs = (
    <TabList look="segment" name={t('keyboardDriver.keyTravel.tabs.viewAriaLabel')}>
      <Tab value="custom">{t('keyboardDriver.keyTravel.tabs.custom')}</Tab>
      <Tab value="preset"><PresetTabName /></Tab>
    </TabList>
  );
  return (
    <Tabs value={tab} onValueChange={choose} className="h-full">
      {tab === 'custom'
        ? <KeyTravelCustomView tabs={tabs} {...custom} />
        : <KeyTravelPresetTabView tabs={tabs} currentPresetType={currentPresetType} />}
      <ConfirmDialog open={isLeavingPreset} onOpenChange={setLeavingPreset}
        title={t('keyboardDriver.keyTravel.switchCustom.dialogTitle')}
        about={t('keyboardDriver.keyTravel.switchCustom.dialogDescription')}
        cancel={t('keyboardDriver.keyTravel.switchCustom.cancel')} act={t('keyboardDriver.keyTravel.switchCustom.confirm')}
        working={t('keyboardDriver.keyTravel.switchCustom.saving')} onAct={leavePreset} />
    </Tabs>
  );
}

/** How deep, how fast and how exactly each key acts. */
export default function KeyTravelPage() {
  return (
    <KeyTravelDataProvider>
      <KeyTravelPageInner />
    </KeyTravelDataProvider>
  );
}
