/*
 * Gathers the Spanish sections into one tree, whose property names become the first part of each
 * text key.
 */
import type { Resources } from '../shape';
import { axis } from './axis';
import { common } from './common';
import { device } from './device';
import { hub } from './hub';
import { keyboard } from './keyboard';
import { keyboardDriver } from './keyboardDriver';
import { lightSync } from './lightSync';
import { login } from './login';
import { nav } from './nav';
import { profile } from './profile';
import { settingsPage } from './settings';
import { titleBar } from './titleBar';
import { toast } from './toast';
import { update } from './update';

/**
 * The order counts too: tables.test.ts compares the flattened tables entry by entry.
 * `settingsPage` goes in as `settings`, so its keys begin with "settings.".
 */
export const esESResources: Resources = {
  common,
  nav,
  hub,
  settings: settingsPage,
  device,
  keyboard,
  titleBar,
  toast,
  login,
  profile,
  lightSync,
  update,
  axis,
  keyboardDriver,
};
