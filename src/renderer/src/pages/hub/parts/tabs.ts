/*
 * Defines the hub's tabs once for the buttons, the panels and the check of the stored choice.
 */
import { Cpu, type LucideIcon } from 'lucide-react';
import type { TextKey } from '@/locales';

interface HubTab {
  value: string;
  labelKey: TextKey;
  icon: LucideIcon;
}

export const HUB_TAB_META: readonly HubTab[] = [{ value: 'keyboard-driver', labelKey: 'hub.myDevices', icon: Cpu }];

/**
 * Must be the value of an entry above, since normalizeHubTab returns it unchecked.
 */
export const DEFAULT_TAB = 'keyboard-driver';

export const HUB_ACTIVE_TAB_STORAGE_KEY = 'lumivane-hub-active-tab';

export const normalizeHubTab = (raw: string) => (HUB_TAB_META.some(({ value }) => value === raw) ? raw : DEFAULT_TAB);
