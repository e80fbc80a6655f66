/*
 * Collects the switches for key behaviour and decides by product which of them are shown. Two rows
 * are there for each keyboard, two more need `getIs8kKeyboard`, and the lighting row needs both a
 * product with a gyroscope and a Windows platform. The plain rows save by themselves; this card
 * holds no state.
 */
import { useTranslation } from 'react-i18next';
import { SettingCard } from '@/components/sections';
import { getIs8kKeyboard } from '@/data/deviceConfig';
import { useDeviceInfoStore } from '@/store/activeDevice';
import { DynamicLightingRow } from './DynamicLightingRow';
import { hasGyroscope } from './gyroscope';
import { isWindowsPlatform } from './isWindowsPlatform';
import { PerformanceSettingRow } from './PerformanceSettingRow';

export function KeySettingCard() {
  const { t } = useTranslation();
  const productId = useDeviceInfoStore((state) => state.deviceInfoData._productId);
  // Being a constant, it keeps its literal type, so the `texts` props below are checked against
  // the translation groups that exist.
  const texts = 'keyboardDriver.performance.keyConflict';
  return (
    <SettingCard titleId="performance-key-setting-title" title={t(`${texts}.title`)}>
      <PerformanceSettingRow id="performance-win-lock" texts={`${texts}.winLock`} setting="winLock" />
      <PerformanceSettingRow id="performance-six-key" texts={`${texts}.sixKey`} setting="sixKeyRollover" />
      {getIs8kKeyboard({ productId }) && (
        <>
          <PerformanceSettingRow id="performance-anti-mistake" texts={`${texts}.antiMistake`} setting="antiMistouch" />
          <PerformanceSettingRow id="performance-combo-key" texts={`${texts}.comboKey`} setting="keyRepeat" />
        </>
      )}
      {hasGyroscope(productId) && isWindowsPlatform() && <DynamicLightingRow />}
    </SettingCard>
  );
}
