/*
 * Checks how settings are loaded, brought up to date, cleaned and saved, and how starting with the
 * system is agreed with the host. Each start loads the settings module afresh over a map that
 * stands in for the browser's storage, so a test decides what the store finds when it is created
 * and can read back what it saved.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { DEFAULT_SPLASH_CURSOR_CONFIG, sanitizePartialSplashCursor } from './splashCursor';

const stored = new Map<string, string>();
const record = () => JSON.parse(stored.get('app-settings')!);

async function start(text?: string, settingsBridge?: object) {
  // The store reads its record while its module loads, so without a fresh module a second start
  // would get the store of the first.
  vi.resetModules();
  if (text !== undefined) stored.set('app-settings', text);
  const localStorage = {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => void stored.set(key, value),
  };
  vi.stubGlobal('localStorage', localStorage);
  vi.stubGlobal('window', { localStorage, settingsBridge });
  vi.stubGlobal('document', { documentElement: {} });
  return (await import('./settings')).useSettingsStore;
}

beforeEach(() => stored.clear());

describe('a stored record', () => {
  // `setLanguage: null` bears the name of an action: were it merged, the call further down would
  // fail.
  const old = { language: 'zh-CN', splashCursor: { PRESSURE: 5 }, autoLaunch: false, setLanguage: null };
  const migrated = {
    language: 'en-US',
    splashCursorEnabled: false,
    autoLaunch: false,
    closeToTray: true,
    splashCursor: { ...DEFAULT_SPLASH_CURSOR_CONFIG, PRESSURE: 1 },
  };

  // The record without a version must be migrated as well; it counts as version 0.
  it.each([['version 5', { state: old, version: 5 }], ['no version', { state: old }]])(
    'of %s is brought up to date and saved',
    async (_name, text) => {
      const settings = await start(JSON.stringify(text));
      expect(settings.getState()).toMatchObject(migrated);
      // An exact match: neither actions nor unknown members may reach the record.
      expect(record()).toEqual({ state: migrated, version: 6 });
      settings.getState().setLanguage('es-ES');
      expect(record().state.language).toBe('es-ES');
    },
  );

  // Version 6 needs no migration, and 7 is newer than the program, so neither is altered: 'zh-CN'
  // stays, though the migration above replaces it. The missing `autoLaunch` comes from the
  // defaults.
  it.each([6, 7])('of version %i is taken as it is', async (version) => {
    const settings = await start(JSON.stringify({ state: { language: 'zh-CN', closeToTray: false }, version }));
    expect(settings.getState()).toMatchObject({ language: 'zh-CN', closeToTray: false, autoLaunch: true });
  });

  it.each(['{"state":{"closeTo', 'null', '[]', '{"state":null,"version":5}', '{"state":"x"}', ''])(
    'that reads %j gives the defaults, and the next change replaces it',
    async (text) => {
      const settings = await start(text);
      expect(settings.getState()).toMatchObject({ language: 'en-US', autoLaunch: true, closeToTray: true });
      settings.getState().setCloseToTray(false);
      expect(record()).toMatchObject({ state: { closeToTray: false }, version: 6 });
    },
  );
});

// Resolutions go to the nearest multiple of 32 and then into their limits: 100 / 32 = 3.125 gives
// 96, 48 / 32 = 1.5 rounds up to 64, and 40 gives 32, which the lower limit lifts to 64. An
// unusable number takes the lower limit, an unusable flag or colour the default.
it.each([
  [{ SIM_RESOLUTION: 100 }, { SIM_RESOLUTION: 96 }],
  [{ SIM_RESOLUTION: 48 }, { SIM_RESOLUTION: 64 }],
  [{ SIM_RESOLUTION: 40 }, { SIM_RESOLUTION: 64 }],
  [{ DYE_RESOLUTION: 1500 }, { DYE_RESOLUTION: 1440 }],
  [{ PRESSURE: 'much' }, { PRESSURE: 0.01 }],
  [{ PRESSURE_ITERATIONS: 12.5, COLOR_UPDATE_SPEED: 25 }, { PRESSURE_ITERATIONS: 13, COLOR_UPDATE_SPEED: 20 }],
  [{ SHADING: 1, unknown: 2 }, {}],
  [{ COLOR: ' F0a ' }, { COLOR: '#ff00aa' }],
  [{ COLOR: 'AbCdEf' }, { COLOR: '#abcdef' }],
  [{ COLOR: '##abc' }, {}],
  [{ COLOR: '#abcde' }, {}],
  [{ COLOR: '#abcdef12' }, {}],
])('the pointer trail takes %j as %j', (given, kept) => {
  expect(sanitizePartialSplashCursor(given)).toEqual({ ...DEFAULT_SPLASH_CURSOR_CONFIG, ...kept });
});

describe('starting with the system', () => {
  it('is kept only after the host has taken it', async () => {
    vi.spyOn(console, 'error').mockImplementation(() => undefined);
    const refused = new Error('refused');
    // The host refuses the first call and accepts the later ones, so the same request is seen to
    // fail and then to succeed.
    const setAutoLaunch = vi.fn().mockRejectedValueOnce(refused).mockResolvedValue({ success: true });
    const settings = await start(undefined, { setAutoLaunch });
    await expect(settings.getState().setAutoLaunch(false)).rejects.toBe(refused);
    expect(settings.getState().autoLaunch).toBe(true);
    await settings.getState().setAutoLaunch(false);
    expect(record().state.autoLaunch).toBe(false);
  });

  it('follows the host, whose silence changes nothing', async () => {
    // The first answer is false, against the default of true; the second call fails and must leave
    // that false in place.
    const getAutoLaunch = vi.fn().mockResolvedValueOnce(false).mockRejectedValue(new Error('gone'));
    const settings = await start(undefined, { getAutoLaunch });
    for (let call = 0; call < 2; call++) {
      await settings.getState().initializeSettings();
      expect(settings.getState().autoLaunch).toBe(false);
    }
  });
});
