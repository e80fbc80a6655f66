import { createContext, type ReactNode, useCallback, useContext, useEffect, useMemo, useRef, useState } from 'react';
import { type DeviceInfo, transport } from '@/apis/hid';
import { isUpgradeRunning, useFirmwareUpgradeSession } from '@/store/firmware';
import { lookForOwner, readAuthorizedDevices } from '@/store/session';

interface AuthorizedDevices {
  /** Every keyboard that may be opened. A new list after every reading, so that readers follow each hot-plug. */
  devices: DeviceInfo[];
  /** Until the first reading has ended. */
  loading: boolean;
  refresh(): Promise<DeviceInfo[]>;
}

export const AuthorizedDevicesContext = createContext<AuthorizedDevices | null>(null);

/** Nothing when the system is too slow to tell: that says nothing about the keyboards. */
const readList = () => readAuthorizedDevices().catch((error) => console.error('获取设备列表失败:', error));

/** A system that has just started may be too slow to tell, and shows a keyboard some time after its plug. */
const LATER_LOOKS_MS = [1000, 5000, 15_000];

const placesOf = (devices: readonly DeviceInfo[]) => devices.map(({ path }) => path).join();

export function useAuthorizedDevices(): AuthorizedDevices {
  const [devices, setDevices] = useState<DeviceInfo[]>([]);
  const [loading, setLoading] = useState(true);
  const known = useRef<DeviceInfo[]>([]);
  const newest = useRef(0);
  const refresh = useCallback(async () => {
    const turn = ++newest.current;
    const list = await readList();
    if (turn === newest.current) {
      known.current = list ?? known.current;
      lookForOwner(known.current);
      setDevices(known.current);
      setLoading(false);
    }
    return list ?? known.current;
  }, []);
  // A keyboard that takes new firmware comes and goes. Until it is back for good, it keeps its place.
  const isUpgrading = useFirmwareUpgradeSession(isUpgradeRunning);
  useEffect(() => {
    if (isUpgrading) return undefined;
    let looks: ReturnType<typeof setTimeout>[] = [];
    const lookAgain = async () => {
      const list = await readList();
      if (list && placesOf(list) !== placesOf(known.current)) void refresh();
    };
    const reread = () => {
      looks.forEach(clearTimeout);
      looks = LATER_LOOKS_MS.map((ms) => setTimeout(lookAgain, ms));
      void refresh();
    };
    const removers = [transport().onDeviceConnect(reread), transport().onDeviceDisconnect(reread)];
    reread();
    return () => {
      looks.forEach(clearTimeout);
      removers.forEach((remove) => remove());
    };
  }, [refresh, isUpgrading]);
  return useMemo(() => ({ devices, loading, refresh }), [devices, loading, refresh]);
}

export function AuthorizedDevicesProvider({ children }: { children: ReactNode }) {
  const value = useAuthorizedDevices();
  return <AuthorizedDevicesContext value={value}>{children}</AuthorizedDevicesContext>;
}

export function useAuthorizedDevicesContext(): AuthorizedDevices {
  const value = useContext(AuthorizedDevicesContext);
  if (!value) throw new Error('useAuthorizedDevicesContext 必须在 AuthorizedDevicesProvider 内使用');
  return value;
}
