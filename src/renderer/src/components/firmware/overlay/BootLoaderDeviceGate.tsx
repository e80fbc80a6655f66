/*
 * Renders the choice of a keyboard in its bootloader and keeps no state of its own. The selected
 * key and both busy flags come in as props, and each action goes back through a callback.
 */
import { RefreshCw } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { Button, Select, Spinner } from '@/components/ui';
import type { BootloaderCandidate } from '@/store/firmware';

interface BootLoaderDeviceGateProps {
  candidates: readonly BootloaderCandidate[];
  /**
   * An empty string stands for no choice: the select receives undefined in its place, and the
   * button to continue stays disabled.
   */
  selectedKey: string;
  onSelectedKeyChange: (key: string) => void;
  onContinue: () => void;
  onRefresh: () => void;
  /**
   * Locks the select and both buttons, so the choice cannot change while a connection is being
   * made.
   */
  isConnecting: boolean;
  /**
   * Locks only the refresh button; a candidate that is already listed can still be chosen and
   * continued with.
   */
  isRefreshing: boolean;
}

/** Asks which of the keyboards in their bootloader gets the new firmware. */
export function BootLoaderDeviceGate(props: BootLoaderDeviceGateProps) {
  const { candidates, selectedKey, onSelectedKeyChange, onContinue, onRefresh, isConnecting, isRefreshing } = props;
  const { t } = useTranslation();
  const isEmpty = candidates.length === 0;
  return (
    <div role="group" aria-label={t('keyboardDriver.setting.firmware.bootloaderGate.ariaLabel')} className="gate">
      <span className="ui-help">BootLoader</span>
      <Select
        name="BootLoader"
        value={selectedKey || undefined}
        onValueChange={(key) => void (key && onSelectedKeyChange(key))}
        options={candidates.map(({ key, label }) => ({ value: key, label }))}
        placeholder={t('keyboardDriver.setting.firmware.bootloaderGate.selectPlaceholder')}
        disabled={isConnecting || isEmpty}
      />
      <Button
        aria-label={t('keyboardDriver.setting.firmware.bootloaderGate.refreshAriaLabel')}
        disabled={isConnecting || isRefreshing}
        onClick={onRefresh}
      >
        {isRefreshing ? <Spinner size={14} /> : <RefreshCw size={14} />}
        {t('keyboardDriver.setting.firmware.bootloaderGate.refresh')}
      </Button>
      <Button look="primary" disabled={isConnecting || isEmpty || !selectedKey} onClick={onContinue}>
        {isConnecting && <Spinner size={14} />}
        {t(isConnecting ? 'device.connecting' : 'keyboardDriver.setting.firmware.bootloaderGate.continue')}
      </Button>
    </div>
  );
}
