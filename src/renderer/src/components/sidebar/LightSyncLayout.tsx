/*
 * Sets the sidebar beside the outlet for the pages and gives those pages the title of the menu
 * entry they belong to. The hooks that watch the keyboard run in the sidebar's part, inside
 * WhileShown, and not in the frame itself.
 */
import { useTranslation } from 'react-i18next';
import { useLocation } from 'react-router';
import { PageOutlet, WhileShown } from '@/components/shell';
import { PageTitle } from '@/components/shell/pageTitle';
import type { MenuGroup } from './menu';
import { isActivePath } from './scope';
import { Sidebar } from './Sidebar';
import './sidebar.css';
import { useAutomaticConnection, useKeyboardDriverDisconnectHubRedirect } from './useDeviceSession';

interface LightSyncLayoutProps {
  menu: readonly MenuGroup[];
}

function SidebarLayoutContent({ menu }: LightSyncLayoutProps) {
  // The redirect sets this ref in layout effects, which run before the ordinary effect that
  // connects: a page on its way to the hub opens no keyboard.
  const leaving = useKeyboardDriverDisconnectHubRedirect();
  useAutomaticConnection(leaving);
  return <Sidebar menu={menu} />;
}

function useTitle(menu: readonly MenuGroup[]) {
  const { t } = useTranslation();
  const { pathname } = useLocation();
  // Searches the whole menu, also entries that the keyboard lacks. The first match wins, and
  // without one the title is empty.
  const entry = menu.flatMap(({ items }) => items).find(({ path }) => isActivePath(pathname, path));
  return entry ? t(entry.title) : '';
}

/** The frame of the device pages and of the lighting studio. */
export const LightSyncLayout = ({ menu }: LightSyncLayoutProps) => (
  <div className="sidebar-layout">
    <WhileShown>
      <SidebarLayoutContent menu={menu} />
    </WhileShown>
    <main>
      <PageTitle value={useTitle(menu)}>
        <PageOutlet />
      </PageTitle>
    </main>
  </div>
);
