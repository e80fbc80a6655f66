import { type CSSProperties, type ReactNode, useEffect, useRef } from 'react';
import { type DeviceInfo, deviceManager } from '@/apis/hid';
import { AuthorizedDevicesProvider, SwitchQuestion, useAuthorizedDevicesContext } from '@/components/devices';
import { useLightLineStore } from '@/components/keyboard/lightLine';
import { FirmwareUpgradePreflightDialog, FirmwareUpgradeQuestion, FirmwareUploadOverlay } from '@/components/firmware';
import { spectrumLine } from '@/components/keyboard/softSpectrum';
import { keepFocusNear } from '@/components/ui';
import { samePhysicalDevice, useActiveDeviceStore } from '@/store/activeDevice';
import { launchWaitingCustomKeys } from '@/store/customKeys';
import { useLightStore } from '@/store/device';
import { connectAutomatically } from '@/store/session';
import { refuseLatePresses } from './latePresses';
import { SignInQuestion } from './SignInQuestion';
import { TitleBar } from './TitleBar';
import { freeTriedKeys, usesMouse } from './triedKeys';
import './rootLayout.css';

/** Without a keyboard there is no light. */
function LightLine() {
  const { devices } = useAuthorizedDevicesContext();
  const light = { '--light': useLightLineStore((state) => state.line) ?? spectrumLine } as CSSProperties;
  return <div className={devices.length ? 'light-line is-lit' : 'light-line'} style={light} />;
}

/** Custom keys open what they are for whether or not somebody has chosen a keyboard since the program started. */
function WaitingKeyboards() {
  const { devices } = useAuthorizedDevicesContext();
  const connectedDeviceId = useActiveDeviceStore((state) => state.connectedDeviceId);
  useEffect(() => {
    // On the hub a keyboard that has gone counts as connected until another one is chosen.
    const isInUse = connectedDeviceId && deviceManager.getDevice(connectedDeviceId);
    return launchWaitingCustomKeys(devices, isInUse ? connectedDeviceId : undefined);
  }, [devices, connectedDeviceId]);
  return null;
}

/** The sidebar connects keyboards by itself. Pages without one give running music its own keyboard back. */
function PlayingKeyboard() {
  const { devices } = useAuthorizedDevicesContext();
  const isPlaying = useLightStore((state) => state.openMusicService);
  const selected = useActiveDeviceStore((state) => state.activeDeviceInfo);
  // Where no keyboard is left, none is selected any more.
  const last = useRef(selected);
  useEffect(() => {
    last.current = selected ?? last.current;
  }, [selected]);
  /** Whatever comes back where another one was is not the one that plays. */
  const others = useRef(devices);
  useEffect(() => {
    const { activeDeviceInfo, selectDevice } = useActiveDeviceStore.getState();
    const isOwn = (device: DeviceInfo) => !!last.current && samePhysicalDevice(device, last.current);
    const own = devices.findIndex(isOwn);
    // In another port it has another path.
    const isMoved = (device: DeviceInfo) =>
      device.productId === last.current?.productId && !others.current.some((one) => samePhysicalDevice(device, one));
    const at = own < 0 ? devices.findIndex(isMoved) : own;
    others.current = [...others.current.filter((one) => !isOwn(one)), ...devices];
    if (at < 0 || !isPlaying) return undefined;
    if (!activeDeviceInfo || own < 0) selectDevice(String(at), devices[at]);
    return connectAutomatically(devices);
  }, [devices, isPlaying]);
  return null;
}

/** A file that misses its drop zone would open in place of the program, or beside it. */
function refuseStrayFiles(): () => void {
  const refuse = (event: DragEvent) => {
    if (event.defaultPrevented || !event.dataTransfer?.types.includes('Files')) return;
    event.preventDefault();
    event.dataTransfer.dropEffect = 'none';
  };
  addEventListener('dragover', refuse);
  addEventListener('drop', refuse);
  return () => {
    removeEventListener('dragover', refuse);
    removeEventListener('drop', refuse);
  };
}

/** The frame around every page. */
export function RootLayout({ children }: { children: ReactNode }) {
  useEffect(refuseStrayFiles, []);
  useEffect(refuseLatePresses, []);
  useEffect(freeTriedKeys, []);
  useEffect(() => keepFocusNear(usesMouse), []);
  return (
    <div className="root-layout">
      <TitleBar />
      <AuthorizedDevicesProvider>
        <LightLine />
        <WaitingKeyboards />
        <PlayingKeyboard />
        <div className="page">{children}</div>
        <FirmwareUpgradeQuestion />
      </AuthorizedDevicesProvider>
      <FirmwareUploadOverlay />
      <FirmwareUpgradePreflightDialog />
      <SignInQuestion />
      <SwitchQuestion />
    </div>
  );
}
