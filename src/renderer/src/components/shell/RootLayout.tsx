import { type CSSProperties, type ReactNode, useEffect } from 'react';
import { useLocation } from 'react-router';
import { AuthorizedDevicesProvider, useAuthorizedDevicesContext } from '@/components/devices';
import { FirmwareUpgradePreflightDialog, FirmwareUploadOverlay } from '@/components/firmware';
import { spectrumLine } from '@/components/keyboard/softSpectrum';
import { persistLastWorkspaceFromPathname } from './lastWorkspace';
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
  const { pathname } = useLocation();
  useEffect(() => persistLastWorkspaceFromPathname(pathname), [pathname]);

  return (
    <div className="root-layout">
      <TitleBar />
      <AuthorizedDevicesProvider>
        <LightLine />
        <div className="page-area">{children}</div>
      </AuthorizedDevicesProvider>
      <FirmwareUploadOverlay />
      <FirmwareUpgradePreflightDialog />
    </div>
  );
}
