import {
  AppWindow, Eye, FolderOpen, Keyboard, Lightbulb, type LucideIcon, Music, Palette, SlidersHorizontal, SquareActivity,
  SquareArrowDown, SquareStack, Zap,
} from 'lucide-react';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { deviceConfigManager } from '@/data/deviceConfig';
import { useActiveConfigProductId, useIsMagneticAxisKeyboard } from '@/hooks/useActiveKeyboard';
import { IS_HOST } from '@/lib/environment';
import type { TextKey } from '@/locales';
import type { Scope } from './scope';

interface Needs {
  /** A feature of the catalogue. */
  requireFeature?: string;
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

export type MenuItem = Entry<string>;
export type MenuGroup = Group<string>;

const customKeys: Entry<TextKey> = { title: 'nav.customKeys', path: '/keyboard-driver/customKey', icon: AppWindow };

const groups: readonly Group<TextKey>[] = [
  {
    title: 'nav.lightSync', icon: Lightbulb, scope: 'light-sync',
    items: [
      { title: 'nav.materialLibrary', path: '/light-sync/library', icon: FolderOpen },
      { title: 'nav.editor', path: '/light-sync/editor', icon: Palette },
      { title: 'nav.materialPreview', path: '/light-sync/preview', icon: Eye },
      { title: 'nav.musicReactive', path: '/light-sync/music', icon: Music },
    ],
  },
  {
    title: 'nav.deviceControl', icon: Keyboard, scope: 'keyboard-driver', flatItems: true,
    items: [
      { title: 'nav.builtInLightEffect', path: '/keyboard-driver/light-effect', icon: Lightbulb },
      { title: 'nav.keySettings', path: '/keyboard-driver/pressKey', icon: Keyboard },
      ...(IS_HOST ? [customKeys] : []),
      {
        title: 'nav.advancedKeys', path: '/keyboard-driver/advancedKey', icon: SquareStack,
        requireFeature: 'supportAdvancedKey',
      },
      { title: 'nav.keyTravel', path: '/keyboard-driver/keyTravel', icon: SquareArrowDown, requireMagneticAxis: true },
      {
        title: 'nav.axisCalibration', path: '/keyboard-driver/axis', icon: SquareActivity,
        requireMagneticAxis: true, requireAxisTypeList: true,
      },
      { title: 'nav.performance', path: '/keyboard-driver/performance', icon: Zap },
      { title: 'nav.otherSettings', path: '/keyboard-driver/setting', icon: SlidersHorizontal },
    ],
  },
];

/** Every entry that the program has, whatever the keyboard. */
export function useSidebarMenuGroups(): MenuGroup[] {
  const { t } = useTranslation();
  return useMemo(() => groups.map((group) => ({
    ...group, title: t(group.title), items: group.items.map((item) => ({ ...item, title: t(item.title) })),
  })), [t]);
}

/** Only what the connected keyboard can do. */
export function useVisibleMenuGroups(scope: Scope): MenuGroup[] {
  const productId = useActiveConfigProductId();
  const isMagnetic = useIsMagneticAxisKeyboard();
  const isVisible = ({ requireFeature, requireMagneticAxis, requireAxisTypeList }: Needs) =>
    (!requireMagneticAxis || isMagnetic)
      && (!requireAxisTypeList || deviceConfigManager.hasAxisTypeList(productId))
      && (!requireFeature || deviceConfigManager.hasFeature(productId, requireFeature));
  return useSidebarMenuGroups()
    .filter((group) => group.scope === scope)
    .map((group) => ({ ...group, items: group.items.filter(isVisible) }));
}
