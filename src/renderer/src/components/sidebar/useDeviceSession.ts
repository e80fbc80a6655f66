import { type RefObject, useEffect, useEffectEvent, useLayoutEffect, useRef } from 'react';
import { useLocation, useNavigate, useNavigationType } from 'react-router';
import { type DeviceInfo, deviceManager } from '@/apis/hid';
import { isAccessDenied, showConnectFailure, useAuthorizedDevicesContext } from '@/components/devices';
import { withdrawQuestions } from '@/components/ui';
import { samePhysicalDevice, useActiveDeviceStore } from '@/store/activeDevice';
import { isUpgradeRunning } from '@/store/firmware';
import { connectAutomatically } from '@/store/session';
import { isKeyboardDriverScope } from './scope';

/** A step back, and not the start of the program, has led to a page when there is no keyboard for it any more. */
function useStepBackToNothing() {
  const { devices, loading } = useAuthorizedDevicesContext();
  const isStart = useLocation().key === 'default';
  const isStep = useNavigationType() === 'POP';
  return isStep && !isStart && !loading && devices.length === 0;
}

/**
 * Back to the hub when the keyboard goes away under a page that works on it. Gives a mark that is set from then until
 * the sidebar has gone: the list of devices may change once more before the hub is shown.
 */
export function useKeyboardDriverDisconnectHubRedirect() {
  const { pathname } = useLocation();
  const navigate = useNavigate();
  const leaving = useRef(false);
  const { devices } = useAuthorizedDevicesContext();
  const stepsBackToNothing = useStepBackToNothing();
  const leave = useEffectEvent((deviceId: string | null) => {
    const { connectedDeviceId, isSwitchingDevice, setConnectedDeviceId } = useActiveDeviceStore.getState();
    if (!isKeyboardDriverScope(pathname) || deviceId !== connectedDeviceId || isSwitchingDevice) return;
    // It leaves the bus to restart for its new firmware.
    if (isUpgradeRunning()) return;
    leaving.current = true;
    withdrawQuestions();
    setConnectedDeviceId(null);
    // Before the next picture: a page without its keyboard would flash.
    queueMicrotask(() => void navigate('/hub', { replace: true, flushSync: true }));
  });
  const isInVain = useEffectEvent(() => stepsBackToNothing);
  // All before the switcher takes up a new list and, without a keyboard in it, forgets which one was open.
  useLayoutEffect(() => {
    leaving.current = false;
    // It may have gone while this page was still being opened.
    const { connectedDeviceId: id } = useActiveDeviceStore.getState();
    if (id ? !deviceManager.getDevice(id) : isInVain()) leave(id);
  }, [pathname]);
  useLayoutEffect(() => deviceManager.onDeviceDisconnect((id) => leave(id)), []);
  useLayoutEffect(() => {
    // Pulled out during its upgrade, it is not back in the first list after that. Its neighbour must not be taken for it.
    const { connectedDeviceId: id, activeDeviceInfo: last } = useActiveDeviceStore.getState();
    const isBack = last && devices.some((device) => samePhysicalDevice(device, last));
    if (id && !deviceManager.getDevice(id) && !isBack) leave(id);
  }, [devices]);
  return leaving;
}

/** Tells once for each plugging-in why a keyboard cannot be opened: every USB event tries it again. */
function useRefusalNotice(devices: readonly DeviceInfo[]) {
  const refused = useRef<string>(undefined);
  useEffect(() => {
    if (!devices.some(({ path }) => path === refused.current)) refused.current = undefined;
  }, [devices]);
  return (error: unknown, { path }: DeviceInfo) => {
    if (!isAccessDenied(error) || refused.current === path) return;
    refused.current = path;
    showConnectFailure(error);
  };
}

/** Connects a keyboard by itself whenever the list of devices has been read. On the hub nothing does that. */
export function useAutomaticConnection(leaving: RefObject<boolean>) {
  const { devices, loading } = useAuthorizedDevicesContext();
  const navigate = useNavigate();
  const { pathname } = useLocation();
  const path = useRef(pathname);
  useEffect(() => void (path.current = pathname), [pathname]);
  const onFailure = useEffectEvent(useRefusalNotice(devices));

  useEffect(() => {
    // Until its new firmware runs, nobody else may open a keyboard. The list is read again then.
    if (loading || leaving.current || isUpgradeRunning()) return undefined;
    const onOffline = () => {
      if (isKeyboardDriverScope(path.current)) void navigate('/hub', { replace: true });
    };
    return connectAutomatically(devices, { onOffline, onFailure });
  }, [devices, loading, leaving, navigate]);
}
