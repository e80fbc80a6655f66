import { Eye, FolderOpen, type LucideIcon, Music, Palette } from 'lucide-react';
import type { TextKey } from '@/locales';

export type QuickEntryKey = 'library' | 'editor' | 'preview' | 'music';

interface QuickEntry {
  key: QuickEntryKey;
  icon: LucideIcon;
  titleKey: TextKey;
  hudLabel: string;
  descriptionKey: TextKey;
  path: string;
}

export const LIGHT_SYNC_QUICK_ENTRY_META: readonly QuickEntry[] = [
  {
    key: 'library', icon: FolderOpen, titleKey: 'hub.materialLibrary', hudLabel: 'MATERIAL LIBRARY',
    descriptionKey: 'hub.materialLibraryDesc', path: '/light-sync/library',
  },
  {
    key: 'editor', icon: Palette, titleKey: 'hub.editor', hudLabel: 'EFFECT CREATOR',
    descriptionKey: 'hub.editorDesc', path: '/light-sync/editor',
  },
  {
    key: 'preview', icon: Eye, titleKey: 'hub.preview', hudLabel: 'LIVE PREVIEW',
    descriptionKey: 'hub.previewDesc', path: '/light-sync/preview',
  },
  {
    key: 'music', icon: Music, titleKey: 'hub.musicReactive', hudLabel: 'MUSIC SYNC',
    descriptionKey: 'hub.musicReactiveDesc', path: '/light-sync/music',
  },
];

/** Mint, lavender, peach and amber. */
export const VARIANT_ICON_CLASS: Record<QuickEntryKey, string> = {
  library: 'text-family-emerald', editor: 'text-family-purple', preview: 'text-mode-mt', music: 'text-mode-end',
};

export const VARIANT_HOVER_TEXT: Record<QuickEntryKey, string> = {
  library: 'group-hocus:text-family-emerald', editor: 'group-hocus:text-family-purple',
  preview: 'group-hocus:text-mode-mt', music: 'group-hocus:text-mode-end',
};
