import { type CSSProperties, type ReactNode, useEffect } from 'react';
import { AuthorizedDevicesProvider, useAuthorizedDevicesContext } from '@/components/devices';
import { useLightLineStore } from '@/components/keyboard/lightLine';
import { FirmwareUpgradePreflightDialog, FirmwareUploadOverlay } from '@/components/firmware';
import { spectrumLine } from '@/components/keyboard/softSpectrum';
import { TitleBar } from './TitleBar';
import './rootLayout.css';

/** Without a keyboard there is no light. */
function LightLine() {
  const { devices } = useAuthorizedDevicesContext();
  const light = { '--light': useLightLineStore((state) => state.line) ?? spectrumLine } as CSSProperties;
  return <div className={devices.length ? 'light-line is-lit' : 'light-line'} style={light} />;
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
        <div className="page">{children}</div>
      </AuthorizedDevicesProvider>
      <FirmwareUploadOverlay />
      <FirmwareUpgradePreflightDialog />
    </div>
  );
}
