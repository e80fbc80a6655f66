import { type RefObject, useEffect, useLayoutEffect, useRef } from 'react';
import { useLocation, useNavigate } from 'react-router';
import { deviceManager } from '@/apis/hid';
import { useAuthorizedDevicesContext } from '@/components/devices';
import { useActiveDeviceStore } from '@/store/activeDevice';
import { connectAutomatically } from '@/store/session';
import { isKeyboardDriverScope } from './scope';

/**
 * Back to the hub when the keyboard goes away under a page that works on it. Gives a mark that is set from then until
 * the sidebar has gone: the list of devices may change once more before the hub is shown.
 */
export function useKeyboardDriverDisconnectHubRedirect() {
  const { pathname } = useLocation();
  const navigate = useNavigate();
  const leaving = useRef(false);
  // Before the switcher takes up a new list and, without a keyboard in it, forgets which one was open.
  useLayoutEffect(() => {
    leaving.current = false;
    const leave = (deviceId: string) => {
      const { connectedDeviceId, isSwitchingDevice, setConnectedDeviceId } = useActiveDeviceStore.getState();
      if (!isKeyboardDriverScope(pathname) || deviceId !== connectedDeviceId || isSwitchingDevice) return;
      leaving.current = true;
      setConnectedDeviceId(null);
      void navigate('/hub', { replace: true });
    };
    // It may have gone while this page was still being opened.
    const { connectedDeviceId: id } = useActiveDeviceStore.getState();
    if (id && !deviceManager.getDevice(id)) leave(id);
    return deviceManager.onDeviceDisconnect(leave);
  }, [pathname, navigate]);
  return leaving;
}

/** Connects a keyboard by itself whenever the list of devices has been read. On the hub nothing does that. */
export function useAutomaticConnection(leaving: RefObject<boolean>) {
  const { devices, loading } = useAuthorizedDevicesContext();
  const navigate = useNavigate();
  const { pathname } = useLocation();
  const path = useRef(pathname);
  useEffect(() => void (path.current = pathname), [pathname]);

  useEffect(() => {
    if (loading || leaving.current) return;
    connectAutomatically(devices, () => {
      if (isKeyboardDriverScope(path.current)) void navigate('/hub', { replace: true });
    });
  }, [devices, loading, leaving, navigate]);
}
