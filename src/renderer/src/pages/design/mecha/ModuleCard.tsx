import { ChevronRight, Eye, FolderOpen, type LucideIcon, Music, Palette } from 'lucide-react';
import { Brackets, Crosses, Led, type PanelState, Spec } from './parts';

interface ModuleEntry {
  code: string;
  title: string;
  subtitle: string;
  description: string;
  icon: LucideIcon;
  metric: { k: string; v: string; unit?: string }[];
  state: PanelState;
}

export const MODULES: readonly ModuleEntry[] = [
  {
    code: 'MOD-A.01',
    title: 'MATERIAL LIBRARY',
    subtitle: '素材库',
    description: '浏览、收藏、试播官方与本地灯效素材资产。',
    icon: FolderOpen,
    state: 'ok',
    metric: [{ k: 'ASSETS', v: '1,284' }, { k: 'LOCAL', v: '47' }, { k: 'CHANNELS', v: '04' }],
  },
  {
    code: 'MOD-A.02',
    title: 'EFFECT CREATOR',
    subtitle: '编辑器',
    description: '从空白画布开始创作专属灯效，逐键调色与时序。',
    icon: Palette,
    state: 'active',
    metric: [{ k: 'CANVAS', v: '14×5' }, { k: 'LAYERS', v: '∞' }, { k: 'FPS', v: '60', unit: 'HZ' }],
  },
  {
    code: 'MOD-A.03',
    title: 'LIVE PREVIEW',
    subtitle: '素材预览',
    description: '把素材实时投到已连接的设备幕布上同步预览。',
    icon: Eye,
    state: 'active',
    metric: [{ k: 'SINK', v: 'KB-01' }, { k: 'LATENCY', v: '0.62', unit: 'MS' }, { k: 'STREAM', v: 'LIVE' }],
  },
  {
    code: 'MOD-A.04',
    title: 'MUSIC SYNC',
    subtitle: '音乐律动',
    description: '让灯光跟随系统音频跃动，频谱风格可切换。',
    icon: Music,
    state: 'ok',
    metric: [{ k: 'INPUT', v: 'STEREO' }, { k: 'BANDS', v: '32' }, { k: 'RATE', v: '44.1', unit: 'KHZ' }],
  },
];

export const ModuleCard = ({ entry, index }: { entry: ModuleEntry; index: number }) => (
  <button type="button" className="mch-panel mch-module mch-arrives" style={{ animationDelay: `${index * 90}ms` }}>
    <Brackets />
    <Crosses />
    <span className="mch-strip">
      <Led state={entry.state} />
      <span className="mch-tag">{entry.code}</span>
      <span className="mch-display">{entry.title}</span>
      <ChevronRight size={12} />
    </span>
    <span className="mch-about">
      <span className="mch-tile">
        <entry.icon size={20} />
      </span>
      <span lang="zh-CN">
        <b className="mch-display">{entry.subtitle}</b>
        {entry.description}
      </span>
    </span>
    <span className="mch-specs">
      {entry.metric.map((row) => <Spec key={row.k} {...row} />)}
    </span>
  </button>
);
