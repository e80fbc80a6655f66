/*
 * Holds the user's settings in a store that saves them after each change. At creation the stored
 * record passes through the migration if its version differs, then its known members are laid over
 * the defaults and the actions. Later changes go through the actions, which clean the language and
 * the pointer trail before they are set.
 */
import { create } from 'zustand';
import { persist } from 'zustand/middleware';
import { changeAppLanguage, DEFAULT_LANGUAGE, isOfferedLanguage } from '@/locales';
import type { OfferedLanguage } from '@/locales';
import { recordStorage } from './recordStorage';
import { cloneSplashCursorDefaults, sanitizePartialSplashCursor, sanitizeSplashCursorConfig } from './splashCursor';
import type { SplashCursorConfig } from './splashCursor';

/**
 * Raise this when old records need repair: a record with an equal version skips `migrate`.
 */
export const SETTINGS_PERSIST_VERSION = 6;

interface Settings {
  autoLaunch: boolean;
  closeToTray: boolean;
  splashCursorEnabled: boolean;
  splashCursor: SplashCursorConfig;
  language: OfferedLanguage;
}

interface SettingsActions {
  setAutoLaunch(enabled: boolean): Promise<void>;
  initializeSettings(): Promise<void>;
  setCloseToTray(enabled: boolean): void;
  setSplashCursorEnabled(enabled: boolean): void;
  updateSplashCursor(changes: Partial<SplashCursorConfig>): void;
  resetSplashCursorDefaults(): void;
  setLanguage(language: string): void;
}

type SettingsState = Settings & SettingsActions;

/**
 * Also the list of what is saved and loaded: `settingsOf` drops every name that is missing here.
 */
const defaults: Settings = {
  autoLaunch: true,
  closeToTray: true,
  splashCursorEnabled: false,
  splashCursor: cloneSplashCursorDefaults(),
  language: DEFAULT_LANGUAGE,
};

/** Leaves out actions, and whatever else a stored record holds: it must never replace an action. */
const settingsOf = (source: object): Partial<Settings> =>
  Object.fromEntries(Object.entries(source).filter(([name]) => Object.hasOwn(defaults, name)));

const offered = (language: unknown) => (isOfferedLanguage(language) ? language : DEFAULT_LANGUAGE);

function migrate(stored: unknown, version: number): Partial<Settings> {
  const state = stored as Partial<Settings>;
  // The migration is called for newer records too; those are taken unchanged.
  if (version > SETTINGS_PERSIST_VERSION) return state;
  // The spread comes first so that the repaired members replace the stored ones. A `PRESSURE` of
  // 5, for example, becomes 1, and a language that is not offered becomes the default.
  return {
    ...state,
    splashCursor: sanitizePartialSplashCursor(typeof state.splashCursor === 'object' ? state.splashCursor : {}),
    splashCursorEnabled: state.splashCursorEnabled === true,
    language: offered(state.language),
  };
}

/** The user's settings, kept across starts. The host holds the real state of `autoLaunch`. */
export const useSettingsStore = create<SettingsState>()(
  persist<SettingsState, [], [], Partial<Settings>>((set, get) => ({
    ...defaults,
    async setAutoLaunch(autoLaunch) {
      try {
        // The host comes first: if it refuses, the error goes on to the caller and the store keeps
        // its old value. Without a bridge the value is simply set.
        await window.settingsBridge?.setAutoLaunch(autoLaunch);
      } catch (error) {
        console.error('设置开机自启失败:', error);
        throw error;
      }
      set({ autoLaunch });
    },
    async initializeSettings() {
      try {
        const autoLaunch: unknown = await window.settingsBridge?.getAutoLaunch();
        // No bridge gives undefined, which leaves the stored value alone, as a failure does.
        if (typeof autoLaunch === 'boolean') set({ autoLaunch });
      } catch (error) {
        console.error('初始化设置失败:', error);
      }
    },
    setCloseToTray: (closeToTray) => set({ closeToTray }),
    setSplashCursorEnabled: (splashCursorEnabled) => set({ splashCursorEnabled }),
    // The changes are laid over the present configuration and the whole is cleaned, so one member
    // can be passed alone.
    updateSplashCursor: (changes) =>
      set({ splashCursor: sanitizeSplashCursorConfig({ ...get().splashCursor, ...changes }) }),
    resetSplashCursorDefaults: () => set({ splashCursor: cloneSplashCursorDefaults() }),
    setLanguage(requested) {
      const language = offered(requested);
      changeAppLanguage(language);
      set({ language });
    },
  }), {
    name: 'app-settings',
    version: SETTINGS_PERSIST_VERSION,
    storage: recordStorage(),
    partialize: settingsOf,
    migrate,
    // With no record the defaults stay. Members that a record lacks keep their default as well,
    // and the actions come from `current`.
    merge: (stored, current) => ({ ...current, ...settingsOf(stored ?? {}) }),
  }),
);
