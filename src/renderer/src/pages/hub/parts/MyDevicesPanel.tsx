/*
 * Lists the authorized keyboards and opens the one whose card is chosen. While the list is empty,
 * placeholders or an empty state take its place, depending on whether loading still runs.
 * useSelectDevice leads a choice through the question to the user and openKeyboard to the device
 * page; meanwhile it returns the card's index as opening, which gives that card its spinner.
 */
import { Cpu } from 'lucide-react';
import { startTransition, useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useNavigate } from 'react-router';
import type { DeviceInfo } from '@/apis/hid';
import {
  askBeforeSwitch,
  buildDuplicateOrdinals,
  ConnectDeviceButton,
  showSwitchFailure,
  useAuthorizedDevicesContext,
} from '@/components/devices';
import { EmptyState, Skeleton } from '@/components/ui';
import { useActiveDeviceStore } from '@/store/activeDevice';
import { forgetLostSession, isSameAuthorizedDeviceAsActiveSession, openKeyboard } from '@/store/session';
import { DeviceShowcaseCard } from './DeviceShowcaseCard';

export const DEVICE_DETAIL_PATH = '/keyboard-driver/light-effect';

/**
 * Opens the device pages, after a change of keyboard when another one is connected. Who has left the hub meanwhile
 * stays where they are.
 */
function useSelectDevice() {
  const navigate = useNavigate();
  const [opening, setOpening] = useState<number>();
  // A ref, because enter may run long after the render that created it and must see the present
  // value.
  const isHere = useRef(false);
  useEffect(() => {
    // Set here rather than as the initial value, so that it becomes true again when React repeats
    // the effect after a cleanup, as Strict Mode does.
    isHere.current = true;
    return () => {
      isHere.current = false;
    };
  }, []);
  // Both updates belong to one transition, so the spinner can stay up while the next page gets
  // ready.
  const enter = () => {
    startTransition(() => {
      setOpening(undefined);
      if (isHere.current) void navigate(DEVICE_DETAIL_PATH);
    });
  };
  const select = (index: number, device: DeviceInfo) => {
    // Read from the store at the moment of the click, not from the last render; a choice made
    // during a running switch is dropped.
    if (useActiveDeviceStore.getState().isSwitchingDevice) return;
    forgetLostSession();
    // The keyboard already in use needs neither the question nor a new opening.
    if (isSameAuthorizedDeviceAsActiveSession(String(index), device)) return enter();
    askBeforeSwitch(device, () => {
      setOpening(index);
      void openKeyboard(index, device).then(
        enter,
        (error) => {
          // After a failure the spinner goes and the hub stays open, so another card can be
          // chosen.
          setOpening(undefined);
          showSwitchFailure(error, 'device.dongleKeyboardOffline', '[Hub] 切换设备失败:');
        },
      );
    });
  };
  return { opening, select };
}

export function MyDevicesPanel() {
  const { t } = useTranslation();
  const { devices, loading } = useAuthorizedDevicesContext();
  const { opening, select } = useSelectDevice();

  // Only an empty list gives way to this or to the placeholders below; known devices stay visible
  // while loading runs again.
  if (devices.length === 0 && !loading) {
    return (
      <EmptyState
        icon={<Cpu />}
        title={t('hub.noAuthorizedDevices')}
        about={t('hub.noAuthorizedDevicesDesc')}
        actions={<ConnectDeviceButton variant="cta" />}
      />
    );
  }
  if (devices.length === 0) {
    return (
      <div className="showcase-list is-loading">
        <Skeleton className="showcase-slot" />
        <Skeleton className="showcase-slot" />
      </div>
    );
  }
  // Matched to the devices by index, so both must keep the same order.
  const ordinals = buildDuplicateOrdinals(devices);
  return (
    <ul className="showcase-list">
      {devices.map((device, index) => (
        <DeviceShowcaseCard
          key={device.path ?? index}
          device={device}
          index={index}
          duplicateOrdinal={ordinals[index]}
          isOpening={index === opening}
          onSelect={select}
        />
      ))}
    </ul>
  );
}
