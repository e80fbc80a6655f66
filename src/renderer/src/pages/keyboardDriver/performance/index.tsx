/*
 * Puts the performance page together from sections, some of which depend on the product. On mount
 * it may read the settings again, and until settings are there each section shows a skeleton in
 * place of its card. The gyroscope card is loaded on demand, ahead of time if the user approaches
 * its section.
 */
import { Keyboard, Rotate3d, TriangleAlert, Zap } from 'lucide-react';
import { lazy, type ReactNode, Suspense, useEffect, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { type PageSection, SectionedPage, SettingCardSkeleton } from '@/components/sections';
import { getIs8kKeyboard } from '@/data/deviceConfig';
import { useDeviceInfoStore } from '@/store/activeDevice';
import { useFunctionalAreaStore, useKeyboardDriverSyncStore } from '@/store/device';
import { edit } from '@/store/edits';
import { hasGyroscope } from './gyroscope';
import { KeyboardLayoutCard } from './KeyboardLayoutCard';
import { KeySettingCard } from './KeySettingCard';
import { PerformancePowerCard } from './PerformancePowerCard';

/**
 * Shared by `lazy` and `onApproach`. A module is loaded once, so an early call means that the card
 * finds its code loaded or on its way.
 */
const loadGyroscope = () => import('./KeyGyroscopeModeCard');
const KeyGyroscopeModeCardLazy = lazy(loadGyroscope);

type SectionId = 'keyboardLayout' | 'keySetting' | 'performance' | 'keyGyroscopeMode';

/**
 * Once for each keyboard. While the whole keyboard is being read this comes by itself. One that sleeps behind its receiver
 * is left alone: a change would wait for its answer.
 */
function useSettingsReadAgain() {
  // Set before the sync check, so a page opened during the first sync does not read later either.
  // It also stops a second run of the effect in React's strict mode.
  const isRead = useRef(false);
  useEffect(() => {
    if (isRead.current) return;
    isRead.current = true;
    if (!useKeyboardDriverSyncStore.getState().initialSyncDone) return;
    // A failure is only logged, with no toast, since the user did not ask for this read.
    edit([], (kb) => kb.read('currentFunctionalAreaData'))
      .catch((error) => console.warn('[Performance] 读取设置失败:', error));
  }, []);
}

/** How the keys behave, how fast the keyboard answers and when it sleeps. */
export default function PerformancePage() {
  const { t } = useTranslation();
  const productId = useDeviceInfoStore((state) => state.deviceInfoData._productId);
  // An empty array counts as not read yet, so cards are not mounted with settings that are
  // missing.
  const isDataReady = useFunctionalAreaStore((state) => state.currentFunctionalAreaData.length > 0);
  useSettingsReadAgain();

  // Swaps only the card for the skeleton; id, label and icon stay, so the navigation is complete
  // while data is still missing.
  const section = (
    id: SectionId,
    icon: PageSection['icon'],
    card: ReactNode,
    onApproach?: () => void,
  ): PageSection => ({
    id,
    label: t(`keyboardDriver.performance.nav.${id}`),
    icon,
    card: isDataReady ? card : <SettingCardSkeleton />,
    onApproach,
  });
  // Array order is page order. Sections that do not fit the product are left out entirely and so
  // have no entry in the navigation.
  const sections = [
    section('keyboardLayout', Keyboard, <KeyboardLayoutCard />),
    section('keySetting', TriangleAlert, <KeySettingCard />),
    ...(getIs8kKeyboard({ productId }) ? [section('performance', Zap, <PerformancePowerCard />)] : []),
    ...(hasGyroscope(productId)
      ? [section(
        'keyGyroscopeMode',
        Rotate3d,
        <Suspense fallback={<SettingCardSkeleton />}>
          <KeyGyroscopeModeCardLazy />
        </Suspense>,
        () => void loadGyroscope(),
      )]
      : []),
  ];
  return (
    <SectionedPage
      name={t('keyboardDriver.performance.nav.ariaLabel')}
      paneId="performance-settings-main"
      sections={sections}
    />
  );
}
