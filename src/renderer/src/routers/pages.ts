import type { ComponentType } from 'react';
import type { Keep } from '@/components/shell';
import type { TextKey } from '@/locales';

export interface PageEntry {
  path: string;
  title: TextKey;
  /** Loads the page when it is first opened. A page that the program lacks says so in its place. */
  load?: () => Promise<{ default: ComponentType }>;
  /** Pages sleep while another one is shown, unless it says otherwise. */
  keep?: Keep;
}

/** Stands around the device pages. */
export const loadDeviceFrame = () => import('@/pages/keyboardDriver');

/** Under "/keyboard-driver/": they need a connected keyboard. */
export const devicePages: PageEntry[] = [
  { path: 'light-effect', title: 'nav.builtInLightEffect' },
  { path: 'pressKey', title: 'nav.keySettings', load: () => import('@/pages/keyboardDriver/pressKey') },
  { path: 'customKey', title: 'nav.customKeys', load: () => import('@/pages/keyboardDriver/customKey') },
  { path: 'advancedKey', title: 'nav.advancedKeys' },
  { path: 'keyTravel', title: 'nav.keyTravel' },
  { path: 'axis', title: 'nav.axisCalibration' },
  { path: 'performance', title: 'nav.performance' },
  { path: 'setting', title: 'nav.otherSettings' },
];

/** Under "/light-sync/". */
export const studioPages: PageEntry[] = [
  { path: 'library', title: 'nav.materialLibrary' },
  { path: 'editor', title: 'nav.editor' },
  { path: 'preview', title: 'nav.materialPreview', keep: 'awake' },
  { path: 'music', title: 'nav.musicReactive', load: () => import('@/pages/lightSync/music') },
];
