import type { LucideIcon } from 'lucide-react';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { deviceConfigManager, type KeyboardFeature } from '@/data/deviceConfig';
import { useActiveConfigProductId, useIsMagneticAxisKeyboard } from '@/hooks/useActiveKeyboard';
import { isHostEnvironment } from '@/lib/environment';
import type { TextKey } from '@/locales';
import type { Scope } from './scope';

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
  return useSidebarMenuGroups(menu)
    .filter((group) => group.scope === scope)
    .map((group) => ({ ...group, items: group.items.filter(isVisible) }));
}
