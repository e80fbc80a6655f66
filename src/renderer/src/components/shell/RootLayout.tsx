import type { CSSProperties, ReactNode } from 'react';
import { AuthorizedDevicesProvider, useAuthorizedDevicesContext } from '@/components/devices';
import { FirmwareUpgradePreflightDialog, FirmwareUploadOverlay } from '@/components/firmware';
import { spectrumLine } from '@/components/keyboard/softSpectrum';
import { TitleBar } from './TitleBar';
import './rootLayout.css';

const light = { '--light': spectrumLine } as CSSProperties;

/** Without a keyboard there is no light. */
function LightLine() {
  const { devices } = useAuthorizedDevicesContext();
  return <div className={devices.length ? 'light-line is-lit' : 'light-line'} style={light} />;
}

/** The frame around every page. */
export function RootLayout({ children }: { children: ReactNode }) {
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
