import { PageOutlet, WhileShown } from '@/components/shell';
import type { MenuGroup } from './menu';
import { Sidebar } from './Sidebar';
import './sidebar.css';
import { useAutomaticConnection, useKeyboardDriverDisconnectHubRedirect } from './useDeviceSession';

interface LightSyncLayoutProps {
  menu: readonly MenuGroup[];
}

function SidebarLayoutContent({ menu }: LightSyncLayoutProps) {
  const leaving = useKeyboardDriverDisconnectHubRedirect();
  useAutomaticConnection(leaving);
  return <Sidebar menu={menu} />;
}

/** The frame of the device pages and of the lighting studio. */
export const LightSyncLayout = ({ menu }: LightSyncLayoutProps) => (
  <div className="sidebar-layout">
    <WhileShown>
      <SidebarLayoutContent menu={menu} />
    </WhileShown>
    <main>
      <PageOutlet />
    </main>
  </div>
);
