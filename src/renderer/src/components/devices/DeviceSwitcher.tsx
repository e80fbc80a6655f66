/*
 * Lets the user pick the active keyboard from the authorized ones. Positions in `devices`, written
 * as texts, are the values of the select, so they hold only for the current list. A choice goes
 * through `askBeforeSwitch` to `openKeyboard`; the pending position can be shown until that ends,
 * then the store's active index counts again. The store's switching flag disables the select
 * meanwhile, and `useFocusAfterSwitch` may then return the focus.
 */
import { Select } from 'radix-ui';
import { Check, ChevronsUpDown } from 'lucide-react';
import { useEffect, useId, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { DeviceInfo } from '@/apis/hid';
import { cn, Spinner } from '@/components/ui';
import { isWireless } from '@/data/deviceConfig';
import { syncActiveDeviceWithDeviceList, useActiveDeviceStore } from '@/store/activeDevice';
import { isSameAuthorizedDeviceAsActiveSession, openKeyboard } from '@/store/session';
import { useAuthorizedDevicesContext } from './AuthorizedDevicesProvider';
import { getPreviewDeviceLabel } from './deviceLabel';
import './devices.css';
import { DeviceSwitcherThumbnail } from './DeviceSwitcherThumbnail';
import { showSwitchFailure } from './switchFailure';
import { askBeforeSwitch } from './SwitchQuestion';

/**
 * Only the label stands inside `ItemText`, so the kind of connection is not part of the text that
 * Radix takes for the item.
 */
export function DeviceSwitcherOption({ device, label }: { device: DeviceInfo; label: string }) {
  const { t } = useTranslation();
  return (
    <>
      <DeviceSwitcherThumbnail device={device} size="option" />
      <span className="min-w-0">
        <Select.ItemText>{label}</Select.ItemText>
        <small>{t(isWireless(device.productId) ? 'hub.connectionWireless24g' : 'hub.connectionWiredUsb')}</small>
      </span>
    </>
  );
}

export const DeviceSwitcherLabel = ({ label, switching }: { label: string; switching: boolean }) => (
  <>
    <span className="name">{label}</span>
    {switching && <Spinner size={14} />}
  </>
);

/** With less motion the list is gone before the switch has ended, and its button could not take the focus back. */
function useFocusAfterSwitch(isSwitching: boolean) {
  const trigger = useRef<HTMLButtonElement>(null);
  // A ref, because marking a choice needs no render: the effect reads it when `isSwitching` next
  // changes.
  const hasChosen = useRef(false);
  useEffect(() => {
    // The first run and switches that were not chosen in this list end here, so they never move
    // the focus.
    if (isSwitching || !hasChosen.current) return;
    hasChosen.current = false;
    // The body is the active element when nothing holds the focus. If the user has moved to
    // another control by now, that one keeps it.
    if (document.activeElement === document.body) trigger.current?.focus();
  }, [isSwitching]);
  return { trigger, hasChosen };
}

/** Shows the selected keyboard and changes to another one. */
export function DeviceSwitcher({ docked = false }: { docked?: boolean }) {
  const { t } = useTranslation();
  const { devices } = useAuthorizedDevicesContext();
  const activeIndex = useActiveDeviceStore((state) => state.activeDeviceIndex);
  const isSwitching = useActiveDeviceStore((state) => state.isSwitchingDevice);
  const id = useId();
  const [pendingIndex, setPendingIndex] = useState<string | null>(null);
  const { trigger, hasChosen } = useFocusAfterSwitch(isSwitching);
  // Runs for each new list, and again when a switch starts or ends.
  useEffect(() => syncActiveDeviceWithDeviceList(devices), [devices, isSwitching]);

  // The pending position goes before the active one: active `0` and pending `1` show `1`. With
  // neither, the first keyboard is displayed, though this line opens nothing.
  const value = pendingIndex ?? activeIndex ?? (devices.length > 0 ? '0' : '');
  // `Number('')` is 0, so the empty value is sorted out before it could point at the first
  // keyboard. A position beyond the list gives undefined and reads as not connected.
  const selected = value === '' ? undefined : devices[Number(value)];
  const label = selected ? getPreviewDeviceLabel(selected, Number(value), devices) : t('device.notConnected');

  const choose = (next: string) => {
    const device = devices[Number(next)];
    // Stops for a position that the list no longer has and for the keyboard that is already open.
    if (!device || isSameAuthorizedDeviceAsActiveSession(next, device)) return;
    askBeforeSwitch(device, () => {
      // Marked inside the callback, so a choice for which it never runs leaves the focus alone.
      hasChosen.current = true;
      // `finally` clears the pending position after a failure too, so the select falls back to the
      // store's index instead of staying on a keyboard that did not open.
      void openKeyboard(Number(next), device, () => setPendingIndex(next))
        .catch((error) => showSwitchFailure(error, 'toast.dongleKeyboardOffline', '自动连接设备失败:'))
        .finally(() => setPendingIndex(null));
    });
  };

  return (
    <Select.Root value={selected ? value : ''} onValueChange={choose} disabled={devices.length === 0 || isSwitching}>
      <Select.Trigger ref={trigger} id={id} className={cn('device-switcher', docked && 'docked')} aria-label={label}>
        {!docked && <DeviceSwitcherThumbnail device={selected} size="trigger" />}
        <DeviceSwitcherLabel label={label} switching={isSwitching} />
        <ChevronsUpDown size={14} />
      </Select.Trigger>
      <Select.Portal>
        <Select.Content aria-labelledby={id} className="ui-menu" position="popper" sideOffset={4} collisionPadding={8}>
          <Select.Viewport>
            {devices.map((device, index) => (
              <Select.Item key={index} value={String(index)} className="ui-menu-item device-option">
                <DeviceSwitcherOption device={device} label={getPreviewDeviceLabel(device, index, devices)} />
                <Select.ItemIndicator className="tick">
                  <Check size={14} />
                </Select.ItemIndicator>
              </Select.Item>
            ))}
          </Select.Viewport>
        </Select.Content>
      </Select.Portal>
    </Select.Root>
  );
}
