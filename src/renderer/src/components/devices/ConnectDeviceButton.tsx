/*
 * Draws one button in several looks, whose press runs `connect` from `useConnectDevice`. Its text
 * and icon follow from the variant, from whether the shared device list is empty and from whether
 * the program runs in its host environment. While a connection is being made, the button is busy
 * and its text tells so, unless the caller gave a `label`.
 */
import { Plug, RefreshCw, Usb } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { Button, cn, IconButton } from '@/components/ui';
import { isHostEnvironment } from '@/lib/environment';
import type { TextKey } from '@/locales';
import { useAuthorizedDevicesContext } from './AuthorizedDevicesProvider';
import './devices.css';
import { useConnectDevice } from './useConnectDevice';

interface ConnectDeviceButtonProps {
  variant?: 'cta' | 'compact' | 'icon' | 'ghost';
  className?: string;
  /** In place of the text that tells what a press would do. */
  label?: string;
  /** The icon alone, flush with the strip that holds it. */
  docked?: boolean;
}

/**
 * `ghost` reads the same in every environment, so it is settled first. With a keyboard in the
 * list, the other variants offer to rescan in the host and to add a device elsewhere.
 */
function idleLabel(variant: ConnectDeviceButtonProps['variant'], hasDevices: boolean): TextKey {
  if (variant === 'ghost') return hasDevices ? 'device.addMoreDevices' : 'device.connect';
  if (isHostEnvironment()) return hasDevices ? 'device.rescanDevices' : 'device.scanDevices';
  return hasDevices ? 'device.addDevice' : 'device.connect';
}

/** Asks for a keyboard that the list does not show yet. */
export function ConnectDeviceButton({ variant, className, label, docked = false }: ConnectDeviceButtonProps) {
  const { t, i18n } = useTranslation();
  const hasDevices = useAuthorizedDevicesContext().devices.length > 0;
  const { connect, isConnecting } = useConnectDevice();
  const connecting = variant === 'cta' ? 'device.connecting' : 'device.connectingShort';
  // A given `label` wins even while connecting.
  const text = label ?? t(isConnecting ? connecting : idleLabel(variant, hasDevices));
  const press = { lang: i18n.language, busy: isConnecting, onClick: () => void connect() };

  if (variant === 'icon') {
    // Matches the text: in the host, a press with keyboards already listed scans again.
    const Icon = isHostEnvironment() && hasDevices ? RefreshCw : Usb;
    return (
      <IconButton
        name={text}
        look={docked ? 'ghost' : 'card'}
        size={docked ? 'sm' : 'lg'}
        className={cn(docked && 'docked-connect', className)}
        {...press}
      >
        <Icon size={docked ? 14 : 16} />
      </IconButton>
    );
  }
  const Icon = variant === 'cta' || variant === 'compact' ? Usb : Plug;
  // The return above has ruled out `icon`, so the table needs no entry for it. A missing variant
  // takes the look of `ghost`, but `idleLabel` still words it by environment.
  const look = ({ cta: 'primary', compact: 'card', ghost: 'ghost' } as const)[variant ?? 'ghost'];
  return (
    <Button
      look={look}
      size={variant === 'cta' ? 'lg' : 'sm'}
      className={cn(variant !== 'cta' && 'w-full', className)}
      {...press}
    >
      {!isConnecting && <Icon size={variant === 'cta' ? 16 : 14} />}
      {text}
    </Button>
  );
}
