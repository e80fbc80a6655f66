import {
  AppWindow,
  Eye,
  FolderOpen,
  Keyboard,
  Lightbulb,
  Music,
  Palette,
  SlidersHorizontal,
  SquareActivity,
  SquareArrowDown,
  SquareStack,
  Zap,
} from 'lucide-react';
import type { ComponentType } from 'react';
import type { Keep } from '@/components/shell';
import type { MenuEntry, MenuGroup } from '@/components/sidebar';
import type { StudioPath } from '@/pages/hub';

/**
 * All that the program knows of a page from outside. The sidebar, the hub, the start and the routes follow from it. What
 * `require…` names must be there, or the menu leaves the page out.
 */
export interface PageEntry extends MenuEntry {
  /** Loads the page when it is first opened. */
  load: () => Promise<{ default: ComponentType }>;
  /** Pages sleep while another one is shown, unless it says otherwise. */
  keep?: Keep;
}

export { HubPage } from '@/pages/hub';
export const loadSettings = () => import('@/pages/settings');

/** No menu leads to them. */
export const accountPages = {
  '/login': () => import('@/pages/login'),
  '/profile': () => import('@/pages/profile'),
  '/uploads': () => import('@/pages/uploads'),
};

/** Looks to choose from, for designers; only their addresses lead there. */
export const designPages = {
  '/design/mecha': () => import('@/pages/design/mecha'),
  '/design/styles': () => import('@/pages/design/styles'),
};

/** Stands around the device pages. */
export const loadDeviceFrame = () => import('@/pages/keyboardDriver');

/** They need a connected keyboard. */
export const devicePages: readonly PageEntry[] = [
  {
    path: '/keyboard-driver/light-effect',
    title: 'nav.builtInLightEffect',
    icon: Lightbulb,
    load: () => import('@/pages/keyboardDriver/lightEffect'),
  },
  {
    path: '/keyboard-driver/pressKey',
    title: 'nav.keySettings',
    icon: Keyboard,
    load: () => import('@/pages/keyboardDriver/pressKey'),
  },
  {
    path: '/keyboard-driver/customKey',
    title: 'nav.customKeys',
    icon: AppWindow,
    requireHost: true,
    load: () => import('@/pages/keyboardDriver/customKey'),
  },
  {
    path: '/keyboard-driver/advancedKey',
    title: 'nav.advancedKeys',
    icon: SquareStack,
    requireFeature: 'supportAdvancedKey',
    load: () => import('@/pages/keyboardDriver/advancedKey'),
  },
  {
    path: '/keyboard-driver/keyTravel',
    title: 'nav.keyTravel',
    icon: SquareArrowDown,
    requireMagneticAxis: true,
    load: () => import('@/pages/keyboardDriver/keyTravel'),
  },
  {
    path: '/keyboard-driver/axis',
    title: 'nav.axisCalibration',
    icon: SquareActivity,
    requireMagneticAxis: true,
    requireAxisTypeList: true,
    load: () => import('@/pages/keyboardDriver/axis'),
  },
  {
    path: '/keyboard-driver/performance',
    title: 'nav.performance',
    icon: Zap,
    load: () => import('@/pages/keyboardDriver/performance'),
  },
  {
    path: '/keyboard-driver/setting',
    title: 'nav.otherSettings',
    icon: SlidersHorizontal,
    load: () => import('@/pages/keyboardDriver/setting'),
  },
];

export const studioPages: readonly (PageEntry & { path: StudioPath })[] = [
  {
    path: '/light-sync/library',
    title: 'nav.materialLibrary',
    icon: FolderOpen,
    load: () => import('@/pages/lightSync/library'),
  },
  {
    path: '/light-sync/editor',
    title: 'nav.editor',
    icon: Palette,
    load: () => import('@/pages/lightSync/effectcreator'),
  },
  {
    path: '/light-sync/preview',
    title: 'nav.materialPreview',
    icon: Eye,
    keep: 'awake',
    load: () => import('@/pages/lightSync/preview'),
  },
  {
    path: '/light-sync/music',
    title: 'nav.musicReactive',
    icon: Music,
    load: () => import('@/pages/lightSync/music'),
  },
];

/** The two workspaces beside the hub. Each begins with its first page. */
export const menu: readonly MenuGroup[] = [
  { title: 'nav.lightSync', icon: Lightbulb, scope: 'light-sync', items: studioPages },
  { title: 'nav.deviceControl', icon: Keyboard, scope: 'keyboard-driver', flatItems: true, items: devicePages },
];
