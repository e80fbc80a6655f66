import { create } from 'zustand';
import { DEFAULT_MUSIC_MODE, type MusicMode, musicModes } from '@/data/musicModes';
import { DEFAULT_CUSTOM } from '@/data/musicThemes';
import { serializeThemeColor } from '@/lib/musicTheme';
import { getMusicSettings, saveMusicMode, saveMusicModeParams } from './storage';
import type { MusicParams, MusicSettingsRow, ParamName } from './types';

const defaults: MusicParams = {
  lowAmplitude: 100,
  midAmplitude: 100,
  highAmplitude: 100,
  brightness: 100,
  smoothness: 100,
  themeColor: serializeThemeColor(DEFAULT_CUSTOM),
  heartColor: '#ff2d55',
};

interface MusicSettings {
  /** 0 until the keyboard has told it: then nothing is stored. */
  productId: number;
  musicMode: MusicMode;
  musicModeSettings: MusicSettingsRow['musicModeSettings'];
}

interface MusicActions {
  /** Takes over what is stored for this keyboard model. A new one begins with the defaults. */
  load(productId: number): Promise<void>;
  chooseMode(mode: MusicMode): void;
  setParam<Name extends ParamName>(name: Name, value: MusicParams[Name]): void;
}

const isMode = (name: string): name is MusicMode => (musicModes as readonly string[]).includes(name);
const report = (error: unknown) => console.error('[Music] 设置保存失败:', error);

/** How the keyboard shows music. All views of the music mode share it, and so does the running mode itself. */
export const useMusicStore = create<MusicSettings & MusicActions>()((set, get) => ({
  productId: 0,
  musicMode: DEFAULT_MUSIC_MODE,
  musicModeSettings: {},
  load: async (productId) => {
    set({ productId });
    if (!productId) return;
    const before = get();
    const row = await getMusicSettings(productId);
    const now = get();
    if (now.productId !== productId) return;
    // The user was faster than the database, which by now holds that change too.
    const isChanged = now.musicMode !== before.musicMode || now.musicModeSettings !== before.musicModeSettings;
    if (isChanged) return now.load(productId);
    const musicMode = row && isMode(row.musicMode) ? row.musicMode : DEFAULT_MUSIC_MODE;
    set({ musicMode, musicModeSettings: row?.musicModeSettings ?? {} });
  },
  chooseMode: (musicMode) => {
    set({ musicMode });
    const { productId } = get();
    if (productId) saveMusicMode(productId, musicMode).catch(report);
  },
  setParam: (name, value) => {
    const { productId, musicMode, musicModeSettings } = get();
    const changed = { ...musicModeSettings[musicMode], [name]: value };
    set({ musicModeSettings: { ...musicModeSettings, [musicMode]: changed } });
    if (productId) saveMusicModeParams(productId, musicMode, name, value).catch(report);
  },
}));

/** A value of the chosen mode. What is stored may be of any shape. */
export function paramOf<Name extends ParamName>(
  { musicMode, musicModeSettings }: MusicSettings,
  name: Name,
): MusicParams[Name] {
  const stored: unknown = musicModeSettings[musicMode]?.[name];
  return typeof stored === typeof defaults[name] && !Number.isNaN(stored)
    ? stored as MusicParams[Name]
    : defaults[name];
}
