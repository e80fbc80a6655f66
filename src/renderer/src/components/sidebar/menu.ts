import type { LucideIcon } from 'lucide-react';
import { useLayoutEffect, useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { useNavigate } from 'react-router';
import { useAuthorizedDevicesContext } from '@/components/devices';
import { deviceConfigManager, type KeyboardFeature } from '@/data/deviceConfig';
import { useActiveConfigProductId, useIsKeyboardUntold, useIsMagneticAxisKeyboard } from '@/hooks/useActiveKeyboard';
import { isHostEnvironment } from '@/lib/environment';
import type { TextKey } from '@/locales';
import { useActiveDeviceStore } from '@/store/activeDevice';
import { isActivePath, isKeyboardDriverScope, type Scope } from './scope';

interface Needs {
  requireHost?: boolean;
  requireFeature?: KeyboardFeature;
  requireMagneticAxis?: boolean;
  requireAxisTypeList?: boolean;
}

interface Entry<Title> extends Needs {
  title: Title;
  icon: LucideIcon;
  path: string;
}

interface Group<Title> {
  title: Title;
  icon: LucideIcon;
  scope: Scope;
  /** The entries stand in the menu themselves, not in a section that opens. */
  flatItems?: boolean;
  items: readonly Entry<Title>[];
}

export type MenuEntry = Entry<TextKey>;
export type MenuGroup = Group<TextKey>;
/** With their titles in the language of the program. */
export type ShownItem = Entry<string>;
export type ShownGroup = Group<string>;

/** Every entry that the program has, whatever the keyboard. */
export function useSidebarMenuGroups(menu: readonly MenuGroup[]): ShownGroup[] {
  const { t } = useTranslation();
  return useMemo(() => menu.map((group) => ({
    ...group,
    title: t(group.title),
    items: group.items.map((item) => ({ ...item, title: t(item.title) })),
  })), [menu, t]);
}

/** Only what the connected keyboard can do. */
export function useVisibleMenuGroups(menu: readonly MenuGroup[], scope: Scope): ShownGroup[] {
  const productId = useActiveConfigProductId();
  const isMagnetic = useIsMagneticAxisKeyboard();
  const isVisible = ({ requireHost, requireFeature, requireMagneticAxis, requireAxisTypeList }: Needs) =>
    (!requireHost || isHostEnvironment())
    && (!requireMagneticAxis || isMagnetic)
    && (!requireAxisTypeList || deviceConfigManager.hasAxisTypeList(productId))
    && (!requireFeature || deviceConfigManager.hasFeature(productId, requireFeature));
  const { loading } = useAuthorizedDevicesContext();
  const isUntold = useIsKeyboardUntold() || loading;
  /** What stands below an entry that may still come would jump. */
  const visible = (items: readonly ShownItem[]) => {
    const firstMissing = items.findIndex((item) => !isVisible(item));
    return isUntold && firstMissing >= 0 ? items.slice(0, firstMissing) : items.filter(isVisible);
  };
  return useSidebarMenuGroups(menu)
    .filter((group) => group.scope === scope)
    .map((group) => ({ ...group, items: visible(group.items) }));
}

/** Another keyboard may lack what the page is for that is open: the first one suits them all. */
export function useOfferedPage(menu: readonly MenuGroup[], pathname: string): void {
  const navigate = useNavigate();
  const isKnown = useActiveConfigProductId() > 0;
  const isConnected = useActiveDeviceStore((state) => state.connectedDeviceId !== null);
  const items = useVisibleMenuGroups(menu, 'keyboard-driver').flatMap((group) => group.items);
  const isMissing = isKeyboardDriverScope(pathname) && !items.some(({ path }) => isActivePath(pathname, path));
  const first = isKnown && isConnected && isMissing ? items[0]?.path : undefined;
  useLayoutEffect(() => {
    if (first) void navigate(first, { replace: true });
  }, [first, navigate]);
}
