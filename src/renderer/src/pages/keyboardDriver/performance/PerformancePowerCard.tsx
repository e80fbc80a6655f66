/*
 * Offers the polling rate and those inactivity timers that fit the connected keyboard. A table
 * lists each timer with the device types that have it and the products that lack it; the card
 * filters it and draws a `DormancyOption` for each row left. The rate is saved here, whereas each
 * timer row saves for itself.
 */
import { Bluetooth, Cable, type LucideIcon, Wifi } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { SettingCard } from '@/components/sections';
import { Segment } from '@/components/ui';
import type { TextKey } from '@/locales';
import { useDeviceInfoStore } from '@/store/activeDevice';
import { useKeyboardSetting } from '@/store/device';
import { DormancyOption, type Timer } from './DormancyOption';
import { save } from './save';
import './power.css';

interface TimerRow {
  timer: Timer;
  title: TextKey;
  icon: LucideIcon;
  /** How a keyboard can be connected: the types of device that have this timer. */
  deviceTypes: readonly number[];
  /** Products that lack it all the same. */
  exceptFor: readonly number[];
}

/**
 * Used in this card only to leave out timers: the wired backlight row here, and both sleep rows
 * through the list below. The polling choice does not look at it.
 */
const PRODUCT_NO_EXTRA_POLLING = 12700;
const PRODUCT_DISABLE_EXTRA_SLEEP = [12700, 12662];
const texts = 'keyboardDriver.performance';

/**
 * The order here is the order on screen. Device type 3 matches all five rows and type 2 the first
 * three; product 12662 with type 2 then loses the wireless sleep row and keeps two. A product id
 * of 0 gets no wired row.
 */
const timerRows: readonly TimerRow[] = [
  {
    timer: 'wiredLightOffMinutes',
    title: `${texts}.dormancy.wiredBacklight`,
    icon: Cable,
    deviceTypes: [1, 2, 3],
    exceptFor: [0, PRODUCT_NO_EXTRA_POLLING],
  },
  {
    timer: 'wirelessLightOffMinutes',
    title: `${texts}.dormancy.wireless24gBacklight`,
    icon: Wifi,
    deviceTypes: [2, 3],
    exceptFor: [],
  },
  {
    timer: 'wirelessSleepMinutes',
    title: `${texts}.dormancy.wireless24gSleep`,
    icon: Wifi,
    deviceTypes: [2, 3],
    exceptFor: PRODUCT_DISABLE_EXTRA_SLEEP,
  },
  {
    timer: 'bluetoothLightOffMinutes',
    title: `${texts}.dormancy.bluetoothBacklight`,
    icon: Bluetooth,
    deviceTypes: [1, 3],
    exceptFor: [],
  },
  {
    timer: 'bluetoothSleepMinutes',
    title: `${texts}.dormancy.bluetoothSleep`,
    icon: Bluetooth,
    deviceTypes: [1, 3],
    exceptFor: PRODUCT_DISABLE_EXTRA_SLEEP,
  },
];

export function PerformancePowerCard() {
  const { t } = useTranslation();
  const { _productId: productId, deviceType } = useDeviceInfoStore((state) => state.deviceInfoData);
  // A row needs a matching type and no exception for the product. A type that no row lists leaves
  // nothing, and then the heading of the timers goes too.
  const timers = timerRows.filter(({ deviceTypes, exceptFor }) =>
    deviceTypes.includes(deviceType) && !exceptFor.includes(productId)
  );
  // The position of a label is the value that is saved, so the translated lists must have the same
  // order and length in each language.
  const rates = t(`${texts}.power.pollingOptions`, { returnObjects: true });
  return (
    <SettingCard titleId="performance-power-title" title={t(`${texts}.power.title`)}>
      <div className="polling-rate">
        <b>{t(`${texts}.power.pollingLegend`)}</b>
        <Segment
          name={t(`${texts}.power.pollingLegend`)}
          value={useKeyboardSetting('pollingRate')}
          options={rates.map((label, value) => ({ label, value }))}
          onValueChange={(pollingRate) => save({ pollingRate })}
        />
      </div>
      {timers.length > 0 && (
        <div className="sleep-timers">
          <header>
            <b>{t(`${texts}.dormancy.legend`)}</b>
            <span className="ui-help">{t(`${texts}.dormancy.customLabel`)}</span>
          </header>
          {timers.map(({ timer, title, icon }) => (
            <DormancyOption key={timer} timer={timer} title={t(title)} icon={icon} />
          ))}
        </div>
      )}
    </SettingCard>
  );
}
