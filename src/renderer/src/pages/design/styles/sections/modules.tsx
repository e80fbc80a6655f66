/*
 * Holds the list of modules and the loop that lays it out, so that a style supplies only the
 * inside of a card, as a render function.
 */
import { Eye, FolderOpen, type LucideIcon, Music, Palette } from 'lucide-react';
import type { ReactNode } from 'react';

interface ModuleEntry {
  icon: LucideIcon;
  zh: string;
  en: string;
  desc: string;
  code: string;
}

/**
 * The order here is the order on the page and sets the index passed to children. Each code doubles
 * as a React key and must stay unique.
 */
export const MODULES: readonly ModuleEntry[] = [
  { code: 'A.01', zh: '素材库', en: 'LIBRARY', desc: '浏览、收藏、试播灯效素材资产', icon: FolderOpen },
  { code: 'A.02', zh: '编辑器', en: 'EDITOR', desc: '从空白画布创作专属灯效与时序', icon: Palette },
  { code: 'A.03', zh: '素材预览', en: 'PREVIEW', desc: '把素材实时投送到设备幕布同步', icon: Eye },
  { code: 'A.04', zh: '音乐律动', en: 'MUSIC SYNC', desc: '让灯光跟随系统音频频谱跃动', icon: Music },
];

/** The same four cards for every style; each says what stands in them. */
export const Cards = ({ children }: { children: (entry: ModuleEntry, index: number) => ReactNode }) => (
  <div className="cards">
    {MODULES.map((entry, index) => <article key={entry.code}>{children(entry, index)}</article>)}
  </div>
);
