/*
 * Draws the navigation for the scope of the page beside it, in full or folded to icons. The path
 * from the router passes through usePaths, which splits it in two: the shown page decides which
 * groups are offered and whether another page must be opened, the marked one only which entry is
 * lit. Links report a press through onOpen, which moves the mark ahead of the router.
 */
import { ArrowLeft, PanelLeftClose, PanelLeftOpen } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useLocation, useNavigate } from 'react-router';
import { ConnectDeviceButton, DeviceSwitcher, KeyboardVoltageIndicator } from '@/components/devices';
import { usePageShown } from '@/components/shell';
import { cn, Tooltip } from '@/components/ui';
import { useMedia } from '@/hooks/useMedia';
import { ownText } from '@/locales/ownTexts';
import { type MenuGroup, useOfferedPage, useVisibleMenuGroups } from './menu';
import { deriveScope } from './scope';
import { FoldedGroup, SidebarLink, SidebarSection } from './SidebarEntries';

const DeviceStrip = () => (
  <div className="device-strip">
    <DeviceSwitcher docked />
    <KeyboardVoltageIndicator docked />
    <ConnectDeviceButton variant="icon" docked />
  </div>
);

function BackButton({ folded }: { folded: boolean }) {
  const { t } = useTranslation();
  const navigate = useNavigate();
  const text = t('nav.backToHome');
  return (
    <Tooltip tip={folded && text} side="right">
      <button type="button" className="sidebar-row" aria-label={text} onClick={() => void navigate('/hub')}>
        <ArrowLeft />
        {!folded && text}
      </button>
    </Tooltip>
  );
}

/**
 * The page beside the sidebar, which stays while another one covers both, and the entry to mark: a pressed one is marked
 * at once, not only when its page has been built.
 */
function usePaths() {
  const { pathname } = useLocation();
  const isShown = usePageShown();
  const [shown, setShown] = useState(pathname);
  const [marked, mark] = useState(pathname);
  // Setting state while rendering makes React render again at once, before the old mark is
  // painted. The comparison ends that loop. It also lets the router correct a mark that was set
  // early, if the navigation ends on another page.
  if (isShown && shown !== pathname) {
    setShown(pathname);
    mark(pathname);
  }
  return { shown, marked, mark };
}

export function Sidebar({ menu }: { menu: readonly MenuGroup[] }) {
  const { t } = useTranslation();
  const { shown, marked: path, mark: openPath } = usePaths();
  // From the shown page, not the marked one: the groups change only when the page does.
  const scope = deriveScope(shown);
  const groups = useVisibleMenuGroups(menu, scope);
  // Takes the shown path too, so a page that covers this one does not count as leaving it.
  useOfferedPage(menu, shown);
  // The widest board needs the room.
  const isNarrow = useMedia('(width < 80rem)');
  // Undefined until the toggle is pressed; from then on the width no longer matters. In a narrow
  // window the first press stores false, and the sidebar stays open there.
  const [chosen, setFolded] = useState<boolean>();
  const folded = chosen ?? isNarrow;
  // Two different components, so folding unmounts the sections. Unfolded again, each starts anew,
  // open only if it holds the marked page.
  const Group = folded ? FoldedGroup : SidebarSection;
  const Toggle = folded ? PanelLeftOpen : PanelLeftClose;
  const name = t(scope === 'keyboard-driver' ? 'nav.deviceControl' : 'nav.lightSync');
  return (
    <aside className={cn('app-sidebar', folded && 'is-folded')}>
      <BackButton folded={folded} />
      {scope === 'keyboard-driver' && !folded && <DeviceStrip />}
      <nav aria-label={name}>
        {groups.filter((group) => group.flatItems).flatMap((group) => group.items)
          .map((item) => <SidebarLink key={item.path} item={item} path={path} onOpen={openPath} folded={folded} />)}
        {groups.filter((group) => !group.flatItems)
          .map((group) => <Group key={group.scope} group={group} path={path} onOpen={openPath} />)}
      </nav>
      <button
        type="button"
        className="sidebar-toggle"
        aria-label={ownText('sidebar')}
        aria-expanded={!folded}
        onClick={() => setFolded(!folded)}
      >
        <Toggle size={12} />
      </button>
    </aside>
  );
}
