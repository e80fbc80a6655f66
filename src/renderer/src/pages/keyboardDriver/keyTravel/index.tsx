import { Keyboard } from 'lucide-react';
import { type ReactNode, useDeferredValue, useId, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { DevicePage } from '@/components/keyboard';
import { PageTitle } from '@/components/shell/pageTitle';
import { EmptyState, Switch } from '@/components/ui';
import { appToast } from '@/locales/appToast';
import { useDeviceInfoStore } from '@/store/activeDevice';
import { useKeyboardSetting } from '@/store/device';
import { slotFromTripletStart, travelOf } from '@shared/keyboard';
import { KeyTravelActionRail } from './keyboard/KeyTravelActionRail';
import { KeyTravelKeyboard } from './keyboard/KeyTravelKeyboard';
import { KeyTravelPanel } from './panel/KeyTravelPanel';
import { KeyTravelPreset } from './presets/KeyTravelPreset';
import { usePresetPreview } from './presets/usePresetPreview';
import { KeyTravelDataProvider, useKeyTravelData, useWantedTravel } from './state/KeyTravelData';
import { useViewTab, ViewTabs } from './ViewTabs';

/** What can be set for the selected keys. The keyboard answers a press first, the sliders come right behind it. */
function KeyTravelCustomView() {
  const { t } = useTranslation();
  const { hasSelection } = useKeyTravelData().selection;
  const isOpen = useDeferredValue(hasSelection) && hasSelection;
  if (isOpen) return <KeyTravelPanel />;
  return (
    <EmptyState
      role="status"
      className="h-full"
      icon={<Keyboard />}
      title={t('keyboardDriver.keyTravel.empty.title')}
      about={t('keyboardDriver.keyTravel.empty.description')}
    />
  );
}

interface QuickTravelSwitchProps {
  isShown: boolean;
  onChange: (isShown: boolean) => void;
}

/** Whether the caps of the custom view show rapid trigger's press and release. Where no key has it, it says so. */
function QuickTravelSwitch({ isShown, onChange }: QuickTravelSwitchProps) {
  const id = useId();
  const { typed } = useKeyTravelData();
  const { area } = useWantedTravel();
  const { keyTravelStep } = useDeviceInfoStore((state) => state.deviceInfoData);
  const change = (isOn: boolean) => {
    onChange(isOn);
    // The area has records without a key, too, and while it is read none.
    const hasAny = typed.some(({ index }) =>
      travelOf(area, slotFromTripletStart(index), keyTravelStep)?.isRapidTrigger
    );
    if (isOn && area.length > 0 && !hasAny) appToast.info('keyboardDriver.keyTravel.rt.disabledHint');
  };
  return (
    <div className="flex items-center gap-2">
      <Switch id={id} checked={isShown} onCheckedChange={change} />
      <label htmlFor={id}>{useTranslation().t('keyboardDriver.keyTravel.quickTravel')}</label>
    </div>
  );
}

/** Both views have the same keyboard, which stays when the user goes from one to the other. */
function KeyTravelPageInner() {
  const { t } = useTranslation();
  const { is8kKeyboard } = useKeyTravelData().limits;
  const currentPresetType = useKeyboardSetting('travelPreset');
  const { tab, pick } = useViewTab(currentPresetType);
  const { preview, tryOut } = usePresetPreview(currentPresetType);
  const [isQuickTravelShown, showQuickTravel] = useState(false);

  const custom = (tabs?: ReactNode) => (
    <DevicePage
      label={t('keyboardDriver.keyTravel.triggerPanelAriaLabel')}
      stage={
        <KeyTravelKeyboard
          showQuickTravelData={isQuickTravelShown}
          above={tabs}
          actionRail={<KeyTravelActionRail />}
          under={<QuickTravelSwitch isShown={isQuickTravelShown} onChange={showQuickTravel} />}
        />
      }
    >
      <KeyTravelCustomView />
    </DevicePage>
  );
  const presets = (tabs: ReactNode) => (
    <DevicePage
      label={t('keyboardDriver.keyTravel.presetPanelAriaLabel')}
      stage={<KeyTravelKeyboard showQuickTravelData preview={preview} above={tabs} under={<span />} />}
    >
      <KeyTravelPreset currentPresetType={currentPresetType} tryOut={tryOut} />
    </DevicePage>
  );
  if (!is8kKeyboard) return custom();
  return (
    <ViewTabs currentPresetType={currentPresetType} tab={tab} onPick={pick}>
      {tab === 'custom' ? custom : presets}
    </ViewTabs>
  );
}

/** How deep, how fast and how exactly each key acts. */
export default function KeyTravelPage() {
  const title = useTranslation().t('keyboardDriver.keyTravel.title');
  return (
    <KeyTravelDataProvider>
      <section className="h-full" aria-label={title}>
        <PageTitle value={title}>
          <KeyTravelPageInner />
        </PageTitle>
      </section>
    </KeyTravelDataProvider>
  );
}
