import type { LucideIcon } from 'lucide-react';
import type { TextKey } from '@/locales';

interface QuickEntry {
  titleKey: TextKey;
  hudLabel: string;
  descriptionKey: TextKey;
}

/** What the hub says of each page of the studio, by the end of its path. */
export const LIGHT_SYNC_QUICK_ENTRY_META = {
  library: { titleKey: 'hub.materialLibrary', hudLabel: 'MATERIAL LIBRARY', descriptionKey: 'hub.materialLibraryDesc' },
  editor: { titleKey: 'hub.editor', hudLabel: 'EFFECT CREATOR', descriptionKey: 'hub.editorDesc' },
  preview: { titleKey: 'hub.preview', hudLabel: 'LIVE PREVIEW', descriptionKey: 'hub.previewDesc' },
  music: { titleKey: 'hub.musicReactive', hudLabel: 'MUSIC SYNC', descriptionKey: 'hub.musicReactiveDesc' },
} satisfies Record<string, QuickEntry>;

export type QuickEntryKey = keyof typeof LIGHT_SYNC_QUICK_ENTRY_META;

const WORKSPACE = '/light-sync/';
export type StudioPath = `${typeof WORKSPACE}${QuickEntryKey}`;

/** A page of the studio, as the table of pages has it. */
export interface StudioPage {
  path: StudioPath;
  icon: LucideIcon;
}

export const quickEntryKey = ({ path }: StudioPage) => path.slice(WORKSPACE.length) as QuickEntryKey;

/** Mint, lavender, peach and amber. */
export const VARIANT_ICON_CLASS: Record<QuickEntryKey, string> = {
  library: 'text-family-emerald',
  editor: 'text-family-purple',
  preview: 'text-mode-mt',
  music: 'text-mode-end',
};

export const VARIANT_HOVER_TEXT: Record<QuickEntryKey, string> = {
  library: 'group-hocus:text-family-emerald',
  editor: 'group-hocus:text-family-purple',
  preview: 'group-hocus:text-mode-mt',
  music: 'group-hocus:text-mode-end',
};
