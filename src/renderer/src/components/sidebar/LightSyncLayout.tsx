import { PageOutlet, WhileShown } from '@/components/shell';
import { Sidebar } from './Sidebar';
import './sidebar.css';
import { useAutomaticConnection, useKeyboardDriverDisconnectHubRedirect } from './useDeviceSession';

function SidebarLayoutContent() {
  const leaving = useKeyboardDriverDisconnectHubRedirect();
  useAutomaticConnection(leaving);
  return <Sidebar />;
}

/** The frame of the device pages and of the lighting studio. */
export const LightSyncLayout = () => (
  <div className="sidebar-layout">
    <WhileShown>
      <SidebarLayoutContent />
    </WhileShown>
    <main>
      <PageOutlet />
    </main>
  </div>
);
