import { type CSSProperties, type ReactNode, useEffect } from 'react';
import { AuthorizedDevicesProvider, useAuthorizedDevicesContext } from '@/components/devices';
import { useLightLineStore } from '@/components/keyboard/lightLine';
import { FirmwareUpgradePreflightDialog, FirmwareUploadOverlay } from '@/components/firmware';
import { spectrumLine } from '@/components/keyboard/softSpectrum';
import { useActiveDeviceStore } from '@/store/activeDevice';
import { launchWaitingCustomKeys } from '@/store/customKeys';
import { forgetLostSession } from '@/store/session';
import { TitleBar } from './TitleBar';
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
  const isInUse = useActiveDeviceStore((state) => state.connectedDeviceId !== null);
  // On the hub nobody else notices that the keyboard in use has gone.
  useEffect(forgetLostSession, [devices]);
  useEffect(() => (isInUse ? undefined : launchWaitingCustomKeys(devices)), [devices, isInUse]);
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
  return (
    <div className="root-layout">
      <TitleBar />
      <AuthorizedDevicesProvider>
        <LightLine />
        <WaitingKeyboards />
        <div className="page">{children}</div>
      </AuthorizedDevicesProvider>
      <FirmwareUploadOverlay />
      <FirmwareUpgradePreflightDialog />
    </div>
  );
}
