/*
 * Provides the action behind a connect button together with its busy state. One attempt runs at a
 * time; success refreshes the list of devices, a cancelled request ends quietly, and other errors
 * are logged and shown.
 */
import { useRef, useState, useTransition } from 'react';
import { deviceManager, isHostEnvironment } from '@/apis/hid';
import { readFailures } from '@/locales/appToast';
import { messageOf } from '@shared/messageOf';
import { useAuthorizedDevicesContext } from './AuthorizedDevicesProvider';
import { isAccessDenied, showConnectFailure } from './switchFailure';

/**
 * Access errors are ruled out first, since their text may match `denied` as well and would then be
 * passed over in silence.
 */
const wasCancelled = (error: unknown) =>
  !isAccessDenied(error)
  && /NotFoundError|user cancell?ed|denied/i.test(messageOf(error));

/** Asks for a keyboard that is not in the list yet. */
export function useConnectDevice() {
  const { devices, refresh } = useAuthorizedDevicesContext();
  // A ref changes at once, whereas state waits for the next render, so a quick second click is
  // turned away too.
  const pending = useRef(false);
  const [isAsking, setAsking] = useState(false);
  const [isRefreshing, startTransition] = useTransition();

  const connect = async () => {
    if (pending.current) return;
    pending.current = true;
    setAsking(true);
    const endOlderFailures = readFailures();
    try {
      await deviceManager.requestAndConnectDevice();
      endOlderFailures();
      startTransition(() => void refresh());
    } catch (error) {
      if (wasCancelled(error)) return;
      console.error('设备连接失败:', error);
      // A browser does not tell which keyboards are there, only which ones were allowed.
      showConnectFailure(error, { isNoneThere: isHostEnvironment() && devices.length === 0 });
    } finally {
      pending.current = false;
      setAsking(false);
    }
  };
  return { connect, isConnecting: isAsking || isRefreshing };
}
